/**
 * The id of a person in the firm's older service. TypeScript accepts any text as a `LegacyUserId` or an `AccountId`, but
 * never one of the two in place of the other.
 */
export type LegacyUserId = string & { readonly idOf?: 'legacy user' };
/** The id of a person's account in `auth.users`, to which newer tables refer. */
export type AccountId = string & { readonly idOf?: 'account' };

const HOSTED_ID = /^[\da-f]{8}(-[\da-f]{4}){3}-[\da-f]{12}$/i;

/** Whether an id comes from the firm's older service, such as 1700000000000x123. */
export const isLegacyId = (id: string) => /^\d{13}x\d+$/.test(id);

/** Whether an id is a UUID, as an account's is. Legacy ids look different. */
export function isAuthUuid(id: string): boolean {
  return HOSTED_ID.test(id);
}
