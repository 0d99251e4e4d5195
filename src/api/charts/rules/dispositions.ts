/** How an encounter can end, as charts store it. */
export const DISPOSITIONS = {
  FAST_TRACK: 'Treated & Released',
  DISCHARGE: 'Treated & Released',
  REFUSED_CARE: 'Refused Care',
  REFUSED_TRANSPORT: 'Refused Hospitalization',
  TRANSPORTED: 'Transported to Hospital',
  ELOPED: 'Patient Eloped',
  DECEASED: 'Patient Deceased',
} as const;

export type DispositionKey = keyof typeof DISPOSITIONS;

const DISPOSITION_KEYS = Object.keys(DISPOSITIONS) as DispositionKey[];

export const DISPOSITION_PICKER_LABELS: Record<DispositionKey, string> = {
  FAST_TRACK: 'Fast Track Release',
  DISCHARGE: 'Treated & Released',
  REFUSED_CARE: 'Refused Medical Attention',
  REFUSED_TRANSPORT: 'Treated but Declined Hospitalization',
  TRANSPORTED: 'Transported to Hospital',
  ELOPED: 'Patient Eloped',
  DECEASED: 'Patient Deceased',
};

/** Older charts hold other texts, which show as they are. */
export function displayDisposition(stored: string | null | undefined): string {
  if (stored === DISPOSITIONS.REFUSED_CARE) return DISPOSITION_PICKER_LABELS.REFUSED_CARE;
  if (stored === DISPOSITIONS.REFUSED_TRANSPORT) return DISPOSITION_PICKER_LABELS.REFUSED_TRANSPORT;
  return stored ?? '';
}

export function isKnownDisposition(stored: string | null | undefined): boolean {
  return dispositionKeyForValue(stored) !== null;
}

/** A fast-track release is stored as any other release: only the chart's flag tells them apart. */
export function dispositionKeyForValue(stored: string | null | undefined): DispositionKey | null {
  return DISPOSITION_KEYS.find((key) => DISPOSITIONS[key] === stored) ?? null;
}

export function isRefusal(stored: string | null | undefined): boolean {
  return stored === DISPOSITIONS.REFUSED_CARE || stored === DISPOSITIONS.REFUSED_TRANSPORT;
}
