type Kind = 'vitals' | 'treatment' | 'signature';

/** Begins the keys of what somebody has begun to enter for a patient. */
export const entriesOf = (kind: Kind, chartId: string) => `${kind}:${chartId}:`;

/** `what` is the record that is corrected, or tells several new ones apart. */
export const entryKey = (kind: Kind, chartId: string, what = 'new') => entriesOf(kind, chartId) + what;
