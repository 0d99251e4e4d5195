/*
 * Reads, caches and changes the profile of a user. Both fetch functions go through readProfile,
 * which has toProfile turn the database row into a UserProfile without nulls and stores a copy on
 * the phone for loadCachedUserProfile. Changes take another path: updateUserProfile translates the
 * names it is given into columns and sends them to a database function, and uploadProfilePhoto
 * ends in that same call. Neither of them touches the stored copy, which stays as it was until the
 * next fetch.
 */
import type { Database } from '@sentrova/api';

import { sendAgainIfLost } from '@/services/unsent/lostAnswer';

import type { AccountId, LegacyUserId } from '../lib/ids';
import { pictureAddress } from '../lib/pictureAddress';
import { openLocalFile } from '../services/device/localFile';
import { preparePicture } from '../services/pictures/preparePicture';
import { readStoredJson, storeJson } from '../services/storedJson';
import { getDataClient, getOwnClient, invokeEdgeFunction } from '../services/supabaseData';

import { getStateNameById, isStatesCacheReady } from './usStates';
import { levelNumberOf } from './userLevel';

type UserRow = Database['public']['Views']['users']['Row'];

/**
 * The one list of permissions: the Permission type, the fields of UserProfile and the values from
 * permissionsOf all follow from it, so a new permission needs only a line here. The satisfies
 * clause makes the compiler reject a column that the users view doesn't have.
 */
const PERMISSION_COLUMNS = {
  charting: 'p_charting',
  chartAuditing: 'p_chart_auditing',
  eventOps: 'p_event_ops',
  dispatchConsole: 'p_dispatch_console',
  projectHubAccess: 'p_project_hub_access',
  hydration: 'p_hydration',
  fleet: 'p_fleet',
  payroll: 'p_payroll',
  planning: 'p_planning',
  recruitment: 'p_recruitment',
  scheduling: 'p_scheduling',
  timeReview: 'p_time_review',
  uniformMgmt: 'p_uniform_mgmt',
  fieldTerminal: 'p_field_terminal',
  messagingStandard: 'p_messaging_standard',
  canGiveAdmin: 'p_can_give_admin',
  manageUsers: 'p_manage_users',
  expenseReporting: 'p_expense_reporting',
  expenseReview: 'p_expense_review',
  timeTracking: 'p_time_tracking',
  fullHub: 'p_full_hub',
} as const satisfies Record<string, keyof UserRow>;

export type Permission = keyof typeof PERMISSION_COLUMNS;

export interface UserProfile extends Record<Permission, boolean> {
  /** The legacy user id, or the hosted one of somebody who has no other. */
  id: string;
  firstName: string;
  lastName: string;
  fullName: string;
  email: string;
  homeAddress: string;
  /**
   * Holds the state's id, the same value as homeStateId; the readable name is in homeStateName.
   */
  homeState: string;
  homeStateId: string;
  /**
   * Empty if the states weren't loaded when the row was converted, or if the id is unknown. The
   * stored copy keeps whatever was found then.
   */
  homeStateName: string;
  homeDivision: string;
  /**
   * Always the same value as homeDivision when it comes from toProfile.
   */
  division: string;
  phone: string;
  gender: string;
  pronouns: string;
  navigationMode: string;
  travelMode: string;
  smsEnabled: boolean;
  profilePhoto?: string;
  role: string;
  approvedRoles: string[];
  /** As people read it, such as "Level 6 - Manager". */
  level: string;
  /**
   * Worked out by levelNumberOf from the level text first; the stored number counts if that text
   * is blank or yields 0.
   */
  levelNumber: number;
  venueFavorites: unknown[];
  authorizedStates: string[];
  authorizedRegions: string[];
  nudgeCheckIn: boolean;
  nudgeCheckOut: boolean;
  shiftHistory: unknown[];
  currentFacility?: string;
  createdDate: string;
  modifiedDate: string;
  googleLinked: boolean;
  googleEmail?: string;
  betaTester: boolean;
  disabled: boolean;
  vaccinationStatus: string;
}

export async function fetchUserProfile(legacyUserId: LegacyUserId): Promise<UserProfile> {
  return readProfile('bubble_user_id', legacyUserId);
}

export async function fetchUserProfileByAuthId(authUserId: AccountId): Promise<UserProfile> {
  return readProfile('auth_user_id', authUserId);
}

/**
 * Throws both when the request fails and when no row matches. limit(1) keeps maybeSingle from
 * reporting an error if several rows carry the id.
 */
async function readProfile(column: 'bubble_user_id' | 'auth_user_id', id: string): Promise<UserProfile> {
  // An administrator who sees the app as a deactivated person could read no profile with that person's rights.
  const { data, error } = await getOwnClient()
    .from('users')
    .select('*')
    .eq(column, id)
    .limit(1)
    .maybeSingle();
  if (!data) throw new Error(`Supabase profile fetch failed: ${error?.message || 'not found'}`);
  const profile = toProfile(data, id);
  // Not awaited, so the caller gets the profile without waiting for storage. The key uses
  // profile.id and not the id that was asked for, so a read by account id is found later under the
  // legacy id.
  void storeJson(cacheKey(profile.id), profile);
  return profile;
}

/** The profile as it was last read on this phone, so that a screen can decide at once. */
export function loadCachedUserProfile(userId: LegacyUserId): Promise<UserProfile | null> {
  // What was stored is returned as it is, without going through toProfile again, so a copy written
  // before a field was added lacks that field.
  return readStoredJson(cacheKey(userId));
}

function cacheKey(userId: LegacyUserId): string {
  return `sentrova_user_profile_${userId}`;
}

/**
 * Converts without any request. fallbackId is used as the id only if the row has no
 * bubble_user_id.
 */
export function toProfile(row: UserRow, fallbackId: string): UserProfile {
  const homeStateId = row.home_state_id ?? '';
  const division = row.home_division ?? 'Halvoric';
  const level = row.level_display ?? '';
  const authorizedStates = row.authorized_states ?? [];
  // The defaults use ??, so only null or undefined is replaced: false, an empty string and an
  // empty list from the row stay. Regions that are null take over the authorized states, while an
  // empty list means no regions. The name of the home state is looked up only when the states are
  // ready, which avoids the warning that a lookup gives before loading.
  return {
    id: row.bubble_user_id ?? fallbackId,
    firstName: row.first_name ?? '',
    lastName: row.last_name ?? '',
    fullName: row.full_name ?? '',
    email: row.email ?? '',
    homeAddress: row.home_address ?? '',
    homeState: homeStateId,
    homeStateId,
    homeStateName: homeStateId && isStatesCacheReady() ? getStateNameById(homeStateId) : '',
    homeDivision: division,
    division,
    phone: row.phone ?? '',
    gender: row.gender ?? '',
    pronouns: row.pronouns ?? '',
    navigationMode: row.navigation_mode ?? '',
    travelMode: row.travel_mode ?? 'driving',
    smsEnabled: row.sms_enabled ?? false,
    profilePhoto: pictureAddress(row.avatar_url),
    role: row.primary_role ?? row.role ?? '',
    approvedRoles: row.approved_roles ?? [],
    level,
    levelNumber: levelNumberOf(level, row.user_level),
    venueFavorites: listOf(row.venue_favorites),
    authorizedStates,
    authorizedRegions: row.authorized_regions ?? authorizedStates,
    nudgeCheckIn: row.nudge_check_in ?? false,
    nudgeCheckOut: row.nudge_check_out ?? false,
    shiftHistory: listOf(row.shift_history),
    currentFacility: row.current_facility ?? undefined,
    createdDate: row.bubble_created_date ?? row.created_at ?? '',
    modifiedDate: row.bubble_modified_date ?? row.updated_at ?? '',
    googleLinked: row.google_linked ?? false,
    googleEmail: row.google_email ?? undefined,
    betaTester: row.beta_tester ?? false,
    disabled: row.disabled ?? false,
    vaccinationStatus: row.vaccination_status ?? '',
    ...permissionsOf(row),
  };
}

function permissionsOf(row: UserRow): Record<Permission, boolean> {
  // A permission whose column is null counts as not granted.
  const entries = Object.entries(PERMISSION_COLUMNS).map(([name, column]) => [name, row[column] ?? false]);
  return Object.fromEntries(entries) as Record<Permission, boolean>;
}

/**
 * For columns that may hold something other than a list: whatever isn't an array becomes an empty
 * one.
 */
function listOf(value: unknown): unknown[] {
  return Array.isArray(value) ? value : [];
}

/** What people may change about themselves. */
const OWN_COLUMNS = {
  Phone: 'phone',
  phone_e164: 'phone_e164',
  Gender: 'gender',
  Pronouns: 'pronouns',
  'Home Address': 'home_address',
  'Navigation Mode': 'navigation_mode',
  'Travel Mode': 'travel_mode',
  'SMS?': 'sms_enabled',
  'Nudge Check-In': 'nudge_check_in',
  'Nudge Check-Out': 'nudge_check_out',
  Photo: 'avatar_url',
} as const satisfies Record<string, keyof UserRow>;

export type ProfileChanges = Partial<Record<keyof typeof OWN_COLUMNS, string | boolean | null>>;

/** Fetch the profile again to see the change. */
export async function updateUserProfile(changes: ProfileChanges): Promise<void> {
  // A Map finds only the names listed in OWN_COLUMNS, whereas a plain object would also answer to
  // inherited ones such as "toString".
  const columns = new Map<string, string>(Object.entries(OWN_COLUMNS));
  // Names without a column are dropped silently: { Pronouns: "she/her", user_level: 10 } becomes
  // [["pronouns", "she/her"]]. A null value is kept, so it is sent along like any other.
  const updates = Object.entries(changes).flatMap(([name, value]) => {
    const column = columns.get(name);
    return column ? [[column, value]] : [];
  });
  if (updates.length === 0) return;
  const { error } = await getDataClient().rpc('update_my_profile', {
    p_updates: Object.fromEntries(updates),
  });
  if (error) throw new Error(`Failed to update profile: ${error.message}`, { cause: error });
}

/**
 * 5,242,880 bytes. A photo of exactly this size is still accepted.
 */
const MAX_PHOTO_BYTES = 5 * 1024 * 1024;

export async function uploadProfilePhoto(uri: string): Promise<void> {
  const { uri: prepared } = await preparePicture({ uri, name: 'photo.jpg', mimeType: 'image/jpeg' });
  // The limit applies to the prepared picture, not to the one that was picked.
  const photo = await openLocalFile(prepared);
  if (photo.size !== null && photo.size > MAX_PHOTO_BYTES) {
    throw new Error('Image too large. Maximum photo size is 5 MB.');
  }
  // Read once, outside the function that may run again, so a repeated request carries the same
  // picture.
  const body = { imageBase64: await photo.readBase64(), contentType: 'image/jpeg' };
  const data = await sendAgainIfLost(async () => {
    const answer = await invokeEdgeFunction<{ url?: string }>('upload-profile-photo', { body });
    // Thrown inside the callback so that sendAgainIfLost gets to see the failure, with the
    // original error as its cause.
    if (answer.error) {
      throw new Error(`Photo upload failed: ${answer.error.message}`, { cause: answer.error });
    }
    return answer.data;
  });
  if (!data?.url) throw new Error('Photo upload failed: no URL returned from server.');
  // Taken out of data so that the compiler still knows it as a string inside the callback below.
  const { url } = data;
  // A separate request with its own repeat: if its answer gets lost, the picture isn't uploaded
  // again. Setting the same address twice changes nothing.
  await sendAgainIfLost(() => updateUserProfile({ Photo: url }));
}

/**
 * Goes by the level number alone, whatever the single permissions say. Without a profile, for
 * instance before it has loaded, the answer is false.
 */
export function isLevel3OrHigher(profile: UserProfile | null): boolean {
  return profile !== null && profile.levelNumber >= 3;
}
