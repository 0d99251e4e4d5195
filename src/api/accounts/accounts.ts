import type { Database } from '@sentrova/api';

import { isAuthUuid, type LegacyUserId } from '@/lib/ids';
import { pictureAddress } from '@/lib/pictureAddress';
import { askFunction } from '@/services/askFunction';
import { sendAgainIfLost } from '@/services/unsent/lostAnswer';
import { changed, type PagedRead, type Read } from '@/services/data/reads';
import { getDataClient } from '@/services/supabaseData';

import { eventFacts } from '../events/facts';
import { getStateNameById, initializeStatesCache, isStatesCacheReady } from '../usStates';
import { levelNumberOf } from '../userLevel';
import { toProfile, type UserProfile } from '../userProfile';
import { PERMISSION_FLAGS, PERMISSION_KEYS, type Permissions } from './vocabulary';

type FoundRow = Database['public']['Functions']['admin_search_users']['Returns'][number];

/** One account as lists show it. */
export interface AdminUserListItem {
  id: LegacyUserId;
  fullName: string;
  firstName: string;
  lastName: string;
  email: string;
  phone: string;
  role: string;
  level: string;
  levelNumber: number;
  division: string;
  profilePhoto?: string;
  disabled: boolean;
  currentShift: string | null;
  currentFacility: string | null;
  homeState: string;
  homeStateName: string;
  createdDate: string;
  lastActive: string;
  missingHomeState: boolean;
  missingRole: boolean;
  /** Whether a training waits to be checked by a manager. */
  hasUnverifiedTraining: boolean;
}

export interface AdminUserDetail extends UserProfile, Permissions {
  currentShift: string | null;
  lastActive: string;
  /** Whether the user signs in at the hosted service, so that the record's e-mail address can be corrected. */
  supabaseAuthMigrated: boolean;
  /** The address to which a link for a new password is sent. */
  signInEmail: string;
  /** Whether a correction of the record's address also changes the address for the sign-in, as it does for new users. */
  signInFollows: boolean;
}

export const CATEGORIES = ['activeNow', 'scheduledToday', 'checkedIn', 'needsAttention'] as const;
export type Category = (typeof CATEGORIES)[number];

export interface UserStats extends Record<Category, number> {
  total: number;
}

export interface UserSearchFilters extends Partial<Record<Category, boolean>> {
  query?: string;
  role?: string;
  division?: string;
  /** The state's full name. */
  homeState?: string;
  status?: 'all' | 'active' | 'inactive';
  /** The lowest level that is included. */
  levelNumber?: number;
}

export interface UserSearchPage {
  users: AdminUserListItem[];
  /** How many users match in all. */
  count: number;
  /** How many users follow after this page. */
  remaining: number;
  /** Where the next page starts. */
  cursor: number;
}

const TOPIC = 'accounts';
const PAGE_SIZE = 100;

export const userStats: Read<UserStats> = { name: [TOPIC, 'stats'], load: fetchUserStats };

export async function fetchUserStats(): Promise<UserStats> {
  const { data } = await getDataClient().rpc('admin_user_stats').single().throwOnError();
  return {
    total: Number(data.total),
    activeNow: Number(data.active_now),
    scheduledToday: Number(data.scheduled_today),
    checkedIn: Number(data.checked_in),
    needsAttention: Number(data.needs_attention),
  };
}

export const userPages = (filters: UserSearchFilters): PagedRead<AdminUserListItem> => ({
  name: [TOPIC, 'list', JSON.stringify(filters)],
  async loadPage(cursor) {
    const page = await searchUsers(filters, Number(cursor ?? 0));
    return { rows: page.users, next: page.remaining > 0 ? String(page.cursor) : null };
  },
});

export async function searchUsers(
  filters: UserSearchFilters = {},
  cursor = 0,
  limit = PAGE_SIZE,
): Promise<UserSearchPage> {
  const { data, error } = await getDataClient().rpc('admin_search_users', {
    p_filters: wantedOf(filters),
    p_cursor: cursor,
    p_limit: limit,
  });
  if (error) throw new Error(`admin_search_users RPC failed: ${error.message}`, { cause: error });
  const count = Number(data[0]?.total_count) || data.length;
  const next = cursor + data.length;
  return {
    users: data.map(mapSupabaseUserRow),
    count,
    remaining: Math.max(0, count - next),
    cursor: next,
  };
}

/** The filters that narrow the search. */
function wantedOf({ query, ...filters }: UserSearchFilters) {
  const wanted = Object.entries({ query: query?.trim(), ...filters }).filter(([, value]) => value);
  return Object.fromEntries(wanted) as Record<string, string | number | boolean>;
}

export function mapSupabaseUserRow(row: FoundRow): AdminUserListItem {
  const homeState = row.home_state_id ?? '';
  const role = row.primary_role || row.role || '';
  const level = row.level_display ?? '';
  return {
    id: row.bubble_user_id ?? '',
    fullName: row.full_name ?? '',
    firstName: row.first_name ?? '',
    lastName: row.last_name ?? '',
    email: row.email ?? '',
    phone: row.phone ?? row.phone_e164 ?? '',
    role,
    level,
    levelNumber: levelNumberOf(level, row.user_level),
    division: row.home_division ?? 'Halvoric',
    profilePhoto: pictureAddress(row.avatar_url),
    disabled: row.disabled ?? false,
    currentShift: row.current_shift ?? null,
    currentFacility: row.current_facility ?? null,
    homeState,
    homeStateName: homeState && isStatesCacheReady() ? getStateNameById(homeState) : '',
    createdDate: row.bubble_created_date ?? row.created_at ?? '',
    lastActive: row.last_active_at ?? '',
    missingHomeState: homeState === '',
    missingRole: role === '',
    hasUnverifiedTraining: row.has_unverified_training ?? false,
  };
}

export const nameOf = ({
  fullName,
  firstName,
  lastName,
}: Pick<AdminUserListItem, 'fullName' | 'firstName' | 'lastName'>): string =>
  fullName || `${firstName} ${lastName}`.trim();

export const account = (userId: LegacyUserId): Read<AdminUserDetail> => ({
  name: [TOPIC, 'one', userId],
  load: () => fetchAdminUserDetail(userId),
});

/** Where somebody is clocked in. */
export const workplace = (shiftId: string): Read<{ eventName: string; venueName: string | null }> => ({
  name: ['workplace', shiftId],
  async load() {
    const { data } = await getDataClient()
      .from('shifts')
      .select('event')
      .eq(isAuthUuid(shiftId) ? 'id' : 'bubble_id', shiftId)
      .maybeSingle()
      .throwOnError();
    const event = data?.event && (await eventFacts([data.event])).get(data.event);
    return event
      ? { eventName: event.eventName ?? 'Active Shift', venueName: event.venueName }
      : { eventName: 'Active Shift', venueName: null };
  },
});

export async function fetchAdminUserDetail(userId: LegacyUserId): Promise<AdminUserDetail> {
  // Without the list of states, everybody would seem to have no home state.
  if (!isStatesCacheReady()) await initializeStatesCache();
  const { data, error } = await getDataClient()
    .from('users')
    .select('*')
    .eq('bubble_user_id', userId)
    .limit(1)
    .single();
  if (error) throw new Error(`Supabase user detail fetch failed: ${error.message}`, { cause: error });
  const permissions = PERMISSION_KEYS.map((key) => [key, data[PERMISSION_FLAGS[key].column] ?? false]);
  const profile = toProfile(data, userId);
  return {
    ...profile,
    ...(Object.fromEntries(permissions) as Permissions),
    phone: data.phone ?? data.phone_e164 ?? '',
    currentShift: data.current_shift,
    lastActive: data.last_active_at ?? '',
    supabaseAuthMigrated: data.supabase_auth_migrated ?? false,
    signInEmail: data.sign_in_email ?? profile.email,
    signInFollows: data.sign_in_follows ?? false,
  };
}

export async function isEmailTakenByAnotherUser(email: string, userId: LegacyUserId): Promise<boolean> {
  const { data, error } = await getDataClient()
    .from('users')
    .select('id')
    .eq('email', email.toLowerCase())
    .neq('bubble_user_id', userId)
    .limit(1);
  if (error) throw new Error(`Email check failed: ${error.message}`, { cause: error });
  return data.length > 0;
}

/** The names that forms and older records have for the fields of an account, with their columns. */
export const LEGACY_USER_FIELD_COLUMNS: Record<string, string> = {
  'First Name': 'first_name',
  'Last Name': 'last_name',
  'Full Name': 'full_name',
  Email: 'email',
  Phone: 'phone',
  Phone_E164: 'phone_e164',
  'Home Address': 'home_address',
  'Home State': 'home_state_id',
  'Home Division': 'home_division',
  Gender: 'gender',
  primary_role: 'primary_role',
  authorized_roles: 'approved_roles',
  authorized_regions: 'authorized_regions',
  Disabled: 'disabled',
  '⚙\uFE0F Level': 'level_display',
  '⚙\uFE0F Level Number': 'user_level',
  ...Object.fromEntries(
    Object.values(PERMISSION_FLAGS).map(({ legacyName, column }) => [legacyName, column]),
  ),
};

export type AccountValue = string | number | boolean | string[];

/** Changes an account. The updates are keyed by the fields' legacy names; others are left out. */
export async function adminUpdateUser(
  userId: LegacyUserId,
  updates: Record<string, AccountValue>,
): Promise<void> {
  const known = Object.entries(updates).flatMap(([name, value]) =>
    Object.hasOwn(LEGACY_USER_FIELD_COLUMNS, name) ? [[LEGACY_USER_FIELD_COLUMNS[name]!, value]] : [],
  );
  if (known.length === 0) return;
  if (typeof updates.Email === 'string' && (await isEmailTakenByAnotherUser(updates.Email, userId))) {
    throw Object.assign(
      new Error(`${updates.Email} already belongs to another user. Each user needs a unique email.`),
      { title: 'Email In Use' },
    );
  }
  try {
    await getDataClient()
      .rpc('admin_update_user', { p_target_bubble_id: userId, p_updates: Object.fromEntries(known) })
      .throwOnError();
  } finally {
    changed(TOPIC);
  }
}

/**
 * Has a link for a new password mailed to the address by which somebody signs in. The server writes the mail: a link that
 * this phone's own client asked for would only open on this phone.
 */
export async function sendPasswordReset(email: string): Promise<void> {
  const body = { email: email.toLowerCase() };
  await sendAgainIfLost(() => askFunction('auth-forgot-password', body, 'Failed to send password reset'));
}

const SCHEDULERS_FRESH_MS = 5 * 60_000;
let schedulers: { ids: string[]; at: number } | null = null;

/** Everybody who may schedule, by their legacy id. */
export async function fetchSchedulerBubbleIds(): Promise<LegacyUserId[]> {
  if (schedulers && Date.now() - schedulers.at < SCHEDULERS_FRESH_MS) return schedulers.ids;
  const { data, error } = await getDataClient()
    .from('users')
    .select('bubble_user_id')
    .eq('p_scheduling', true);
  if (error) throw new Error(`Supabase scheduler query failed: ${error.message}`, { cause: error });
  const ids = data.map(({ bubble_user_id }) => bubble_user_id ?? '');
  schedulers = { ids, at: Date.now() };
  return ids;
}
