/**
 * A person has two ids. Any text may be given for either, but one is never taken for the other.
 */
export type LegacyUserId = string & { readonly idOf?: 'legacy user' };
/** `auth.users.id`: what everything new refers to. */
export type AccountId = string & { readonly idOf?: 'account' };
