import type { NativeChart } from '@/api/charts/chart';
import type { Treatment } from '@/api/charts/treatments';
import type { AuthUser } from '@/api/session/authUser';
import type { TreatmentEntry as UnsentTreatment } from '@/contexts/charts/unsentEntry';
import { changedFields } from '@/lib/changedFields';
import type { LegacyUserId } from '@/lib/ids';
import type { Zone } from '@/lib/time/zoneTime';

import { entryOf, fieldsOf, type TreatmentEntry } from './treatmentEntry';

interface Context {
  chart: Pick<NativeChart, 'id' | 'patientCareTeam'>;
  user: AuthUser | null;
  /** The event's time zone. */
  zone: Zone;
}

export function newTreatment(
  id: string,
  entry: TreatmentEntry,
  { chart, user, zone }: Context,
): UnsentTreatment {
  return {
    kind: 'treatment',
    id,
    chartId: chart.id,
    writer: user?.chatUserId ?? null,
    zone,
    steps: [
      {
        act: 'create',
        fields: { ...fieldsOf(withGiver(entry, user), true), ...giverOf(entry, user) },
        team: missingIn(chart, [user?.userId, entry.performer?.bubbleUserId]),
      },
    ],
  };
}

/** The changed fields of a corrected treatment. Who gave it stays, unless the user has chosen somebody else. */
export function correctedTreatment(
  before: Treatment,
  entry: TreatmentEntry,
  { chart, user, zone }: Context,
): UnsentTreatment {
  const isReassigned = entry.performer !== null && entry.performer.supabaseUuid !== before.performedBy;
  const now = isReassigned ? withGiver(before.performedBy ? entry : withoutGiver(entry), user) : entry;
  return {
    kind: 'treatment',
    id: before.id,
    chartId: chart.id,
    writer: user?.chatUserId ?? null,
    zone,
    steps: [
      {
        act: 'correct',
        fields: {
          ...changedFields(fieldsOf(entryOf(before), false), fieldsOf(now, false)),
          ...(isReassigned && giverOf(entry, user)),
        },
        was: before,
        team: isReassigned ? missingIn(chart, [entry.performer?.bubbleUserId]) : [],
      },
    ],
  };
}

const missingIn = ({ patientCareTeam }: Context['chart'], people: (LegacyUserId | null | undefined)[]) => [
  ...new Set(people.flatMap((id) => (id && !patientCareTeam.includes(id) ? [id] : []))),
];

const giverOf = (entry: TreatmentEntry, user: AuthUser | null) => ({
  performedBy: entry.performer?.supabaseUuid || null,
  performerName: nameOf(entry, user),
});

/** A provider without an account can't be stored as the one who gave the treatment, so the notes name them. */
function withGiver(entry: TreatmentEntry, user: AuthUser | null): TreatmentEntry {
  const { performer, notes } = entry;
  if (!performer || performer.supabaseUuid || performer.bubbleUserId === user?.userId) return entry;
  const line = `Given by ${performer.fullName}`;
  if (notes.split('\n').includes(line)) return entry;
  return { ...entry, notes: notes.trim() ? `${notes.trimEnd()}\n${line}` : line };
}

/** Removes the line that `withGiver` wrote at the end of the notes, unless somebody has typed on behind the name. */
const withoutGiver = (entry: TreatmentEntry): TreatmentEntry => ({
  ...entry,
  notes: entry.notes.trimEnd().replace(/(^|\n)Given by( \p{Lu}[^\s,]*)+$/u, ''),
});

function nameOf({ performer }: TreatmentEntry, user: AuthUser | null): string | null {
  if (!performer?.supabaseUuid) return null;
  return performer.supabaseUuid === user?.chatUserId ? user.firstName : performer.fullName;
}
