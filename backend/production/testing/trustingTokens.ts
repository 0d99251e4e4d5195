import { generateKeyPairSync } from 'node:crypto';

import { Tokens } from '../../local/tokens';
import type { Identity, TokenFault } from '../../server/tokens';
import { readViewingKey, type ViewingKey } from '../viewingKey';

/** A key as the hosted service's own command makes it. */
export function newViewingKey(): string {
  const { privateKey } = generateKeyPairSync('ec', { namedCurve: 'P-256' });
  return JSON.stringify({ ...privateKey.export({ format: 'jwk' }), kid: 'viewing', alg: 'ES256' });
}

/** The tokens of a project that also trusts the firm's key for "Viewing as …". */
export class TrustingTokens extends Tokens {
  readonly #viewing: ViewingKey;

  constructor(folder: string, key: string) {
    super(folder);
    this.#viewing = readViewingKey(key);
  }

  override read(token: string): Identity | TokenFault {
    return this.#viewing.hasSigned(token) ? this.#viewing.read(token) : super.read(token);
  }
}
