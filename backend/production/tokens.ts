import { timingSafeEqual } from 'node:crypto';

import { AuthClient } from '@supabase/supabase-js';
import jwt from 'jsonwebtoken';

import type { ProjectTokens } from '../server/functionBackend';
import { FunctionFailure } from '../server/functions/call';
import { Refusal } from '../server/requests';
import { identityOf, PUBLIC, SERVICE, type Identity, type TokenFault } from '../server/tokens';
import type { Settings } from './settings';
import { readViewingKey, type ViewingKey } from './viewingKey';

/** The tokens and keys of the hosted project, and the tokens that this server makes for "Viewing as …". */
export class HostedTokens implements ProjectTokens {
  readonly serviceKey: string;
  readonly #publicKey: string;
  readonly #signIn: InstanceType<typeof AuthClient>;
  readonly #viewing: ViewingKey | null;

  constructor({ project, publicKey, secretKey, viewingKey }: Settings) {
    this.serviceKey = secretKey;
    this.#publicKey = publicKey;
    this.#viewing = viewingKey ? readViewingKey(viewingKey) : null;
    this.#signIn = new AuthClient({
      url: `${project}/auth/v1`,
      headers: { apikey: publicKey },
      persistSession: false,
      autoRefreshToken: false,
      detectSessionInUrl: false,
    });
  }

  async read(token: string): Promise<Identity | TokenFault> {
    if (isSame(token, this.serviceKey)) return SERVICE;
    const decoded = jwt.decode(token, { complete: true });
    // A phone may still have an older public key of the project.
    if (token === this.#publicKey || hasRole(decoded, 'anon')) return PUBLIC;
    if (!decoded) return 'invalid';
    if (this.#viewing?.hasSigned(token)) return this.#viewing.read(token);

    const { data, error } = await this.#signIn.getClaims(token);
    if (data) return identityOf(data.claims);
    if (error?.message === 'JWT has expired') return 'expired';
    // An app that is told that its token is invalid signs its user out.
    if (!error || ![400, 401, 403].includes(error.status ?? 0)) {
      console.error('The sign-in service didn’t say whose token this is:', error);
      throw new Refusal(503, { message: 'The sign-in service can’t be reached' });
    }
    return 'invalid';
  }

  sign(claims: object, secondsToLive: number): string {
    if (!this.#viewing) {
      throw new FunctionFailure(501, 'This server can’t show you the app as somebody else.');
    }
    return this.#viewing.sign(claims, secondsToLive);
  }
}

function hasRole(decoded: jwt.Jwt | null, role: string): boolean {
  return typeof decoded?.payload === 'object' && decoded.payload.role === role;
}

/** Takes the same time for every wrong secret. */
export function isSame(given: string, secret: string): boolean {
  const [one, other] = [Buffer.from(given), Buffer.from(secret)];
  return one.length === other.length && timingSafeEqual(one, other);
}
