/*
 * Holds the wording and the small rules for a call that its screens share: the next unit status,
 * the age of a call, the source of its location text, and that text without its prefix. These are
 * plain functions without state, and the current time is passed in.
 */
import { isCalledOff, type ActiveIncident } from '@/api/dispatch/activeIncident';

/** What comes after each status on a call. */
const NEXT_UNIT_STATUS: Readonly<Record<string, string>> = {
  Available: 'En Route',
  Assigned: 'En Route',
  'Start of Shift': 'En Route',
  'En Route': 'On Scene',
  'On Scene': 'Patient Contact',
  'Patient Contact': 'Transporting',
  Transporting: 'Arrival',
};

/**
 * A status without an entry, such as "Arrival", leads back to "Available", and so does a call that
 * was called off, whatever the table says.
 */
export const nextUnitStatus = (status: string, call?: Pick<ActiveIncident, 'status'> | null) =>
  (!isCalledOff(call, status) && NEXT_UNIT_STATUS[status]) || 'Available';

/**
 * Parts of a minute are dropped: 59 minutes give "59m ago" and 125 give "2h 5m ago". A time
 * slightly ahead of `now` reads "Just now". Hours are not turned into days.
 */
export function formatAge(createdAt: string, now: number): string {
  const minutes = Math.floor((now - Date.parse(createdAt)) / 60_000);
  if (minutes < 1) return 'Just now';
  return minutes < 60 ? `${minutes}m ago` : `${Math.floor(minutes / 60)}h ${minutes % 60}m ago`;
}

/** How the text of a call's location came about. */
export function describeAiSource({
  locationAiSource: source,
  locationAiConfidence: confidence,
  locationEdited,
}: Pick<ActiveIncident, 'locationAiSource' | 'locationAiConfidence' | 'locationEdited'>): string {
  // An edit outranks the source, which may still name the AI.
  if (locationEdited) return 'AI was overridden — tap ✨ to regenerate.';
  if (!source) return 'No AI description yet. Tap ✨ to generate one.';
  if (source === 'ai') {
    // A confidence of 0.874 reads "(87% confidence)"; 0 is still shown, and only null leaves it
    // out.
    const sure = confidence === null ? '' : ` (${Math.round(confidence * 100)}% confidence)`;
    return `AI-suggested based on event locations and nearby landmarks${sure}. Tap ✨ to regenerate.`;
  }
  if (source === 'reverse_geocode') {
    return 'Reverse-geocoded street address (no nearby reference found). Tap ✨ to try AI again.';
  }
  if (source === 'fallback') return 'Fallback — no nearby reference found. Tap ✨ to try AI again.';
  return 'Tap ✨ to regenerate the AI description.';
}

/** The place alone, of a text such as "Flag Down — Gate 4 food court". */
export function stripFlagDownPrefix(text: string | null): string | null {
  // The prefix goes only when something follows it, so a bare "Flag Down —" stays whole. Null and
  // blank texts give null.
  return text?.replace(/^Flag Down\s*[—-]\s*(?=.)/i, '').trim() || null;
}
