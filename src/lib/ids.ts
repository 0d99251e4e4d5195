/**
 * A person has two ids. Any text may be given for either, but one is never taken for the other.
 */
export type LegacyUserId = string & { readonly idOf?: 'legacy user' };
/** `auth.users.id`: what everything new refers to. */
export type AccountId = string & { readonly idOf?: 'account' };

const HOSTED_ID = /^[\da-f]{8}(-[\da-f]{4}){3}-[\da-f]{12}$/i;

/** Whether it is an id as the firm's earlier system gave them: 1700000000000x123. */
export const isLegacyId = (id: string) => /^\d{13}x\d+$/.test(id);

/** Whether it is an account's id, or that of any other hosted record. Legacy ids look different. */
export function isAuthUuid(id: string): boolean {
  return HOSTED_ID.test(id);
}
