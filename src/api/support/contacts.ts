import { firstLetters } from '@/lib/text/initials';
import { formatBareTime24 } from '@/lib/time/time24';
import { shortZoneNameAt } from '@/lib/time/zoneTime';

import type { SupportItem } from './items';

export interface SupportContact {
  /** The linked account's name, or else the item's title. */
  name: string;
  initials: string;
  photo: string;
  secondLine: string;
  phone: string;
  availability: string;
  canCall: boolean;
  canText: boolean;
  /** The linked account's id, for messages. */
  userId: string;
  timezone: string;
}

export function contactOf({ title, subtitle, metadata }: SupportItem): SupportContact {
  const phone = textIn(metadata, 'phone');
  const availability = textIn(metadata, 'availability');
  const name = textIn(metadata, 'linkedName') || title;
  return {
    name,
    initials: firstLetters(name),
    photo: textIn(metadata, 'linkedPhotoUrl'),
    secondLine: subtitle ?? availability,
    phone,
    availability,
    canCall: phone !== '' && metadata.canCall !== false,
    canText: phone !== '' && metadata.canText === true,
    userId: textIn(metadata, 'supabaseUserId'),
    timezone: textIn(metadata, 'timezone'),
  };
}

/** Null for an unknown time zone: the contact is shown without a local time. */
export function getLocalTimeForTimezone(
  zone: string,
  now: Date | number = Date.now(),
): { time: string; abbr: string } | null {
  try {
    return { time: formatBareTime24(now, zone), abbr: shortZoneNameAt(now, zone) };
  } catch {
    return null;
  }
}

/** If the list of steps is empty, they may stand in the text. */
export function escalationStepsOf({ metadata, body }: SupportItem): string[] {
  const steps = textsIn(metadata, 'steps');
  return steps.length > 0 ? steps : (body ?? '').split('\n').filter((line) => line.trim() !== '');
}

export function textIn(metadata: SupportItem['metadata'], key: string): string {
  const value = metadata[key];
  return typeof value === 'string' ? value : '';
}

export function textsIn(metadata: SupportItem['metadata'], key: string): string[] {
  const value = metadata[key];
  return Array.isArray(value) ? value.map(String) : [];
}
