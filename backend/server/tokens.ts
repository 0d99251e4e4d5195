import type jwt from 'jsonwebtoken';

export type Role = 'anon' | 'authenticated' | 'service_role';

/** Who a request comes from. The database sees the same claims, so policies and procedures can ask for them. */
export interface Identity {
  role: Role;
  /** The hosted auth user id, or null for the public and the service key. */
  userId: string | null;
  claims: Record<string, unknown>;
}

export const SERVICE: Identity = { role: 'service_role', userId: null, claims: { role: 'service_role' } };
export const PUBLIC: Identity = { role: 'anon', userId: null, claims: { role: 'anon' } };

export type TokenFault = 'expired' | 'invalid';

/** Whom the claims of a checked token name. */
export function identityOf(claims: string | jwt.JwtPayload): Identity | 'invalid' {
  if (typeof claims === 'string' || claims.role !== 'authenticated' || !claims.sub) return 'invalid';
  return { role: 'authenticated', userId: claims.sub, claims };
}
