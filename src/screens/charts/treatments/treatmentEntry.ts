import type { CareProvider } from '@/api/charts/eventProviders';
import { timeOfNewCare, type ToldCare } from '@/api/charts/rules/momentOfCare';
import type { BodyCoords, Treatment, TreatmentFields } from '@/api/charts/treatments';
import type { AuthUser } from '@/api/session/authUser';
import { readDecimal } from '@/lib/text/decimals';
import { serverTime } from '@/services/serverClock';

/** What was entered in the treatment form. Texts are empty if nothing was entered. */
export interface TreatmentEntry {
  /** The treatment that is corrected. */
  existingId?: string;
  performedAt: string;
  /**
   * The time was picked, or belongs to a stored treatment. Otherwise it is the usual one, and moves if the chosen IV was
   * placed later.
   */
  isTimeGiven: boolean;
  treatmentType: string;
  performer: CareProvider | null;
  ivGauge: string;
  ivSite: string;
  ivBodyCoords: BodyCoords | null;
  medName: string;
  medDose: string;
  medDoseUnit: string;
  medRoute: string;
  medLocation: string;
  oxygenLpm: string;
  oxygenDevice: string;
  sutureCount: string;
  sutureLocation: string;
  otcName: string;
  otcDose: string;
  notes: string;
}

export const IV_INSERTED = 'iv_inserted';

/** The fields that only one type of treatment has, by type. */
const OWN_FIELDS: Record<string, readonly (keyof TreatmentFields)[]> = {
  [IV_INSERTED]: ['ivGauge', 'ivSite', 'ivBodyCoords'],
  medication: ['medName', 'medDose', 'medDoseUnit', 'medRoute', 'medLocation'],
  otc: ['otcName', 'otcDose'],
  oxygen: ['oxygenLpm', 'oxygenDevice'],
  suture: ['sutureCount', 'sutureLocation'],
};

export function newEntry(treatmentType: string, user: AuthUser | null, told: ToldCare): TreatmentEntry {
  return {
    ...entryOf({ performedAt: timeOfNewCare(told, serverTime()), treatmentType }),
    isTimeGiven: false,
    performer: user && {
      bubbleUserId: user.userId ?? '',
      supabaseUuid: user.chatUserId ?? '',
      fullName: 'Self',
      role: '',
    },
  };
}

export function entryOf(
  treatment: Pick<Treatment, 'performedAt' | 'treatmentType'> & Partial<Treatment>,
): TreatmentEntry {
  return {
    existingId: treatment.id,
    performedAt: treatment.performedAt,
    isTimeGiven: true,
    treatmentType: treatment.treatmentType,
    performer: treatment.performedBy
      ? {
          bubbleUserId: '',
          supabaseUuid: treatment.performedBy,
          fullName: treatment.performerName ?? 'Unknown',
          role: '',
        }
      : null,
    ivGauge: treatment.ivGauge ?? '',
    ivSite: treatment.ivSite ?? '',
    ivBodyCoords: treatment.ivBodyCoords ?? null,
    medName: treatment.medName ?? '',
    medDose: treatment.medDose ?? '',
    medDoseUnit: treatment.medDoseUnit ?? '',
    medRoute: treatment.medRoute ?? '',
    medLocation: treatment.medLocation ?? '',
    oxygenLpm: textOf(treatment.oxygenLpm),
    oxygenDevice: treatment.oxygenDevice ?? '',
    sutureCount: textOf(treatment.sutureCount),
    sutureLocation: treatment.sutureLocation ?? '',
    otcName: treatment.otcName ?? '',
    otcDose: treatment.otcDose ?? '',
    notes: treatment.notes ?? '',
  };
}

const textOf = (number: number | null | undefined) => (number == null ? '' : String(number));

/** All fields of the entry. A corrected treatment keeps even those that its type doesn't have. */
function allFieldsOf(entry: TreatmentEntry): TreatmentFields {
  const { existingId: _existingId, isTimeGiven: _isTimeGiven, performer: _performer, ...held } = entry;
  return {
    ...held,
    oxygenLpm: readDecimal(entry.oxygenLpm),
    sutureCount: entry.sutureCount ? Number(entry.sutureCount) : null,
    medDoseUnit: entry.medDose ? entry.medDoseUnit : null,
    notes: entry.notes.trimEnd(),
  };
}

/** The fields of the chosen type, without what was entered for another type before. */
function ownFieldsOf(entry: TreatmentEntry): TreatmentFields {
  const all = allFieldsOf(entry);
  const own = (OWN_FIELDS[entry.treatmentType] ?? []).map((name) => [name, all[name]]);
  return {
    performedAt: all.performedAt,
    treatmentType: all.treatmentType,
    notes: all.notes,
    ...(Object.fromEntries(own) as Partial<TreatmentFields>),
  };
}

/** The fields to store. Empty texts are left out. */
export function fieldsOf(entry: TreatmentEntry, isNew: boolean): TreatmentFields {
  const fields = isNew ? ownFieldsOf(entry) : allFieldsOf(entry);
  const given = Object.entries(fields).filter(
    ([, value]) => typeof value !== 'string' || value.trim() !== '',
  );
  return Object.fromEntries(given) as unknown as TreatmentFields;
}

type IvAccess = Pick<Treatment, 'ivGauge' | 'ivSite'>;

/**
 * The line names an IV, even if the chart has corrected or deleted that IV since: "Via 18g Left AC (antecubital)". Sites are
 * written as on the body map, so a line on which somebody has typed on doesn't match.
 */
const NAMES_IV = /^Via \d+g( \p{Lu}\w*| \/)+( \((antecubital|anterior|posterior)\))?$/u;

/**
 * Names in the notes the IV through which a medicine was given, in place of one that was chosen before. What the user types
 * after the IV has a line of its own.
 */
export function withIvLink(notes: string, accesses: readonly IvAccess[], chosen: IvAccess | null): string {
  const links = accesses.map(linkTo);
  const rest = notes
    .split('\n')
    .filter((line) => !links.includes(line) && !NAMES_IV.test(line))
    .join('\n')
    .trimEnd();
  return chosen ? `${rest && `${rest}\n`}${linkTo(chosen)}\n` : rest;
}

const linkTo = ({ ivGauge, ivSite }: IvAccess) =>
  `Via ${[ivGauge, ivSite || 'IV'].filter(Boolean).join(' ')}`;
