import { normalizePhoneE164 } from '@/lib/text/phoneNumber';

import { getStateById } from '../usStates';
import type { AccountValue, AdminUserDetail } from './accounts';
import { isEmailAddress } from './contractors';
import { ACCESS_LEVELS, PERMISSION_FLAGS, PERMISSION_KEYS, type Permissions } from './vocabulary';

/** What managers can change about somebody. */
export interface AccountForm extends Permissions {
  firstName: string;
  lastName: string;
  email: string;
  homeAddress: string;
  /** The home state's legacy id, even if the record names the state otherwise. */
  homeStateId: string;
  phone: string;
  gender: string;
  primaryRole: string;
  approvedRoles: string[];
  /** The abbreviations of the states where somebody may work, including the home state. */
  authorizedRegions: string[];
  status: 'active' | 'inactive';
  levelNumber: number;
  division: string;
}

export const abbreviationOf = (state: string) => getStateById(state)?.abbreviation ?? state;

/** What the form shows of an account. The list of states must have been loaded before. */
export function formOf(account: AdminUserDetail): AccountForm {
  const homeStateId = getStateById(account.homeState)?.id ?? account.homeState;
  const regions = [homeStateId, ...account.authorizedRegions].filter(Boolean).map(abbreviationOf);
  return {
    ...(Object.fromEntries(PERMISSION_KEYS.map((key) => [key, account[key]])) as Permissions),
    firstName: account.firstName,
    lastName: account.lastName,
    email: account.email,
    homeAddress: account.homeAddress,
    homeStateId,
    phone: account.phone,
    gender: account.gender,
    primaryRole: account.role,
    approvedRoles: account.approvedRoles,
    authorizedRegions: [...new Set(regions)],
    status: account.disabled ? 'inactive' : 'active',
    levelNumber: account.levelNumber,
    division: account.division,
  };
}

/** A failure whose title says what is wrong. */
function fault(title: string, message: string): Error {
  return Object.assign(new Error(message), { title });
}

/**
 * What has changed, under the names that `adminUpdateUser` takes. If something is wrong, this fails with a message for the
 * user.
 */
export function updatesOf(
  changes: Partial<AccountForm>,
  values: AccountForm,
  account: AdminUserDetail,
): Record<string, AccountValue> {
  const updates: Record<string, AccountValue> = {};
  const firstName = values.firstName.trim();
  const lastName = values.lastName.trim();
  if (!firstName || !lastName) throw fault('Missing Name', 'First and last name are required.');
  if (changes.firstName !== undefined) updates['First Name'] = firstName;
  if (changes.lastName !== undefined) updates['Last Name'] = lastName;
  if (Object.keys(updates).length > 0) updates['Full Name'] = `${firstName} ${lastName}`;

  if (changes.phone !== undefined) {
    const phone = changes.phone.trim();
    const dialled = phone && normalizePhoneE164(phone);
    if (dialled === null) {
      throw fault(
        'Invalid Phone',
        'Enter a 10-digit US number, or a full international number starting with +.',
      );
    }
    Object.assign(updates, { Phone: phone, Phone_E164: dialled });
  }

  if (account.supabaseAuthMigrated && changes.email !== undefined) {
    const email = changes.email.trim().toLowerCase();
    if (!isEmailAddress(email)) throw fault('Invalid Email', 'Enter a valid email address.');
    updates.Email = email;
  }

  const { levelNumber } = changes;
  if (levelNumber !== undefined) {
    updates['⚙\uFE0F Level'] = ACCESS_LEVELS.find(({ number }) => number === levelNumber)?.value ?? '';
    updates['⚙\uFE0F Level Number'] = levelNumber;
  }
  if (changes.status) updates.Disabled = changes.status === 'inactive';
  if (changes.approvedRoles) updates.authorized_roles = [...changes.approvedRoles].sort();
  if (changes.authorizedRegions || changes.homeStateId)
    updates.authorized_regions = regionsOf(values, account);
  for (const [name, key] of PLAIN_FIELDS) if (changes[key] !== undefined) updates[name] = changes[key];
  for (const key of PERMISSION_KEYS) {
    if (changes[key] !== undefined) updates[PERMISSION_FLAGS[key].legacyName] = changes[key];
  }
  return updates;
}

const PLAIN_FIELDS = [
  ['Home Address', 'homeAddress'],
  ['Home State', 'homeStateId'],
  ['Home Division', 'division'],
  ['Gender', 'gender'],
  ['primary_role', 'primaryRole'],
] as const;

/** The states where somebody may work, with the home state. Those that were stored by their id stay so. */
function regionsOf({ homeStateId, authorizedRegions }: AccountForm, account: AdminUserDetail): string[] {
  const stored = new Map(account.authorizedRegions.map((state) => [abbreviationOf(state), state]));
  const wanted = [homeStateId, ...authorizedRegions].filter(Boolean).map(abbreviationOf);
  return [...new Set(wanted)].map((state) => stored.get(state) ?? state).sort();
}
