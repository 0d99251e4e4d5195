import { addToCareTeam } from '@/api/charts/careTeam';
import type { NativeChart } from '@/api/charts/chart';
import { addTreatment, appendSmartExpansion, updateTreatment, type Treatment } from '@/api/charts/treatments';
import type { AuthUser } from '@/api/session/authUser';
import type { AccountId, LegacyUserId } from '@/lib/ids';
import { messageOf } from '@/lib/text/errorText';
import type { Zone } from '@/lib/time/zoneTime';

import { fieldsOf, type TreatmentEntry } from './treatmentEntry';

/** Stores a new treatment. Sent again after an answer that was lost, it is there once, as it was sent last. */
export async function storeNew(
  chart: NativeChart,
  entry: TreatmentEntry,
  user: AuthUser | null,
  eventZone: Zone = null,
): Promise<Treatment> {
  const { performer } = entry;
  await joinTeam(chart, user?.userId, '(self)');
  if (performer?.bubbleUserId !== user?.userId) {
    await joinTeam(chart, performer?.bubbleUserId, '(selected provider)');
  }
  const fields = fieldsOf(withGiver(entry, user), true);
  const performedBy = accountOf(entry);
  let stored = await addTreatment(chart.id, fields, performedBy, entry.id);
  if (entry.wasSent) stored = await updateTreatment(entry.id, fields, performedBy);
  void appendSmartExpansion(chart.id, fields, entry.id, eventZone).catch((error) =>
    console.warn('[AddTreatment] smart expansion append failed:', messageOf(error)),
  );
  return { ...stored, performerName: nameOf(entry, user) };
}

/** Who gave it stays, unless somebody else was chosen. */
export async function storeCorrected(
  chart: NativeChart,
  entry: TreatmentEntry,
  before: Treatment,
  user: AuthUser | null,
): Promise<Treatment> {
  const performedBy = accountOf(entry);
  const isReassigned = entry.performer !== null && entry.performer.supabaseUuid !== before.performedBy;
  if (!isReassigned) {
    const stored = await updateTreatment(before.id, fieldsOf(entry, false));
    return { ...stored, performerName: before.performerName };
  }
  await joinTeam(chart, entry.performer?.bubbleUserId, 'on reassign');
  const stored = await updateTreatment(before.id, fieldsOf(withGiver(entry, user), false), performedBy);
  return { ...stored, performerName: nameOf(entry, user) };
}

/** The treatment counts more than the team: it is stored all the same. */
async function joinTeam(chart: NativeChart, userId: LegacyUserId | undefined, who: string): Promise<void> {
  if (!userId || chart.patientCareTeam.includes(userId)) return;
  await addToCareTeam(chart.id, userId).catch((error) =>
    console.warn(`[AddTreatment] addToCareTeam ${who} failed:`, messageOf(error)),
  );
}

const accountOf = ({ performer }: TreatmentEntry): AccountId | null => performer?.supabaseUuid || null;

/** Whoever has no account can't be its performer, and nobody else is put in their place: the notes name them. */
function withGiver(entry: TreatmentEntry, user: AuthUser | null): TreatmentEntry {
  const { performer, notes } = entry;
  if (!performer || performer.supabaseUuid || performer.bubbleUserId === user?.userId) return entry;
  const line = `Given by ${performer.fullName}`;
  if (notes.split('\n').includes(line)) return entry;
  return { ...entry, notes: notes.trim() ? `${notes}\n${line}` : line };
}

function nameOf({ performer }: TreatmentEntry, user: AuthUser | null): string | null {
  if (!performer?.supabaseUuid) return null;
  return performer.supabaseUuid === user?.chatUserId ? user.firstName : performer.fullName;
}
