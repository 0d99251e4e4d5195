import { createSecretKey, randomBytes, type KeyObject } from 'node:crypto';
import { existsSync, readFileSync, writeFileSync } from 'node:fs';
import path from 'node:path';

import jwt from 'jsonwebtoken';

import { LOCAL_PUBLIC_KEY } from '@sentrova/api/src/localBackend';

import { identityOf, PUBLIC, SERVICE, type Identity, type TokenFault } from '../server/tokens';

/** Signs and checks tokens with a secret that belongs to the data folder. The public key is the same everywhere. */
export class Tokens {
  readonly publicKey = LOCAL_PUBLIC_KEY;
  readonly serviceKey: string;
  /** With a text in place of this key object, each check of a token would first try to read it as a public key. */
  readonly #secret: KeyObject;

  constructor(folder: string) {
    const file = path.join(folder, 'token-secret');
    if (!existsSync(file)) writeFileSync(file, randomBytes(32).toString('hex'), { mode: 0o600 });
    this.#secret = createSecretKey(readFileSync(file));
    this.serviceKey = jwt.sign({ iss: 'sentrova', role: 'service_role', iat: 1767225600 }, this.#secret);
  }

  sign(claims: object, secondsToLive: number): string {
    return jwt.sign(claims, this.#secret, { expiresIn: secondsToLive });
  }

  /** The identity a token stands for, or why it stands for none. */
  read(token: string): Identity | TokenFault {
    if (token === this.publicKey) return PUBLIC;
    const claims = this.readClaims(token);
    if (typeof claims === 'string') return claims;
    return claims.role === 'service_role' ? SERVICE : identityOf(claims);
  }

  /** What a token signed here says, whatever it is for. */
  readClaims(token: string): jwt.JwtPayload | TokenFault {
    try {
      const claims = jwt.verify(token, this.#secret, { algorithms: ['HS256'] });
      return typeof claims === 'string' ? 'invalid' : claims;
    } catch (error) {
      return error instanceof jwt.TokenExpiredError ? 'expired' : 'invalid';
    }
  }
}
