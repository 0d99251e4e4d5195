import { createPrivateKey, createPublicKey, type JsonWebKey } from 'node:crypto';

import jwt from 'jsonwebtoken';

import { identityOf, type Identity, type TokenFault } from '../server/tokens';

export interface ViewingKey {
  /** Whether the token says that this key has signed it. `read` checks it. */
  hasSigned(token: string): boolean;
  sign(claims: object, secondsToLive: number): string;
  read(token: string): Identity | TokenFault;
}

/**
 * Reads the key that signs the tokens of "Viewing as …". The project's sign-in service refuses these tokens, as they name no
 * session that exists. So this server checks them itself.
 */
export function readViewingKey(text: string): ViewingKey {
  let key: JsonWebKey & { kid: string };
  let privateKey;
  try {
    key = JSON.parse(text) as typeof key;
    privateKey = createPrivateKey({ key, format: 'jwk' });
    if (!key.kid) throw new Error('The key has no kid');
  } catch (error) {
    throw new Error('VIEWING_KEY isn’t a private key in JSON', { cause: error });
  }
  const publicKey = createPublicKey(privateKey);
  return {
    hasSigned: (token) => jwt.decode(token, { complete: true })?.header.kid === key.kid,
    sign: (claims, expiresIn) =>
      jwt.sign(claims, privateKey, { algorithm: 'ES256', keyid: key.kid, expiresIn }),
    read(token) {
      try {
        return identityOf(jwt.verify(token, publicKey, { algorithms: ['ES256'] }));
      } catch (error) {
        return error instanceof jwt.TokenExpiredError ? 'expired' : 'invalid';
      }
    },
  };
}
