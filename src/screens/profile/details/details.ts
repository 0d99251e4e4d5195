import type { ProfileChanges, UserProfile } from '@/api/userProfile';
import { normalizePhoneE164 } from '@/lib/text/phoneNumber';

/** The part of a profile that users edit on the tab "Details". */
export type Details = Pick<
  UserProfile,
  'homeAddress' | 'phone' | 'smsEnabled' | 'gender' | 'pronouns' | 'navigationMode' | 'travelMode'
>;

export function detailsOf(profile: UserProfile): Details {
  const { homeAddress, phone, smsEnabled, gender, pronouns, navigationMode, travelMode } = profile;
  return { homeAddress, phone, smsEnabled, gender, pronouns, navigationMode, travelMode };
}

/** The ten digits of a phone number of the United States. Null if it isn't one. */
export function normalizePhoneNumber(typed: string): string | null {
  return /^\+1(\d{10})$/.exec(normalizePhoneE164(typed) ?? '')?.[1] ?? null;
}

const FIELDS = {
  homeAddress: 'Home Address',
  smsEnabled: 'SMS?',
  gender: 'Gender',
  pronouns: 'Pronouns',
  navigationMode: 'Navigation Mode',
  travelMode: 'Travel Mode',
} as const;

/** The changed fields under their legacy names. Null if the phone number isn't valid. */
export function updatesOf({ phone, ...others }: Partial<Details>): ProfileChanges | null {
  const updates: ProfileChanges = {};
  for (const [name, value] of Object.entries(others)) updates[FIELDS[name as keyof typeof FIELDS]] = value;
  if (phone === undefined) return updates;
  const digits = phone.trim() ? normalizePhoneNumber(phone) : '';
  return digits === null ? null : { ...updates, Phone: digits, phone_e164: digits && `+1${digits}` };
}

const same = (value: string) => ({ label: value, value });

export const GENDERS = ['Male', 'Female', 'Non-Binary', 'Prefer not to say'].map(same);

export const PRONOUNS = [
  'He/Him',
  'She/Her',
  'They/Them',
  'He/They',
  'She/They',
  'Other',
  'Prefer not to say',
].map(same);

export const NAVIGATION_MODES = [
  { label: 'Apple Maps', value: 'apple_maps' },
  { label: 'Google Maps', value: 'google_maps' },
  { label: 'Waze', value: 'waze' },
];

export const TRAVEL_MODES = [
  { label: 'Driving', value: 'driving' },
  { label: 'Walking', value: 'walking' },
  { label: 'Public Transit', value: 'public_transit' },
];
