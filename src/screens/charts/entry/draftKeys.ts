import { entriesFor } from '@/contexts/charts/sendWaiting';

type Kind =
  | 'vitals'
  | 'treatment'
  | 'signature'
  | 'demographics'
  | 'disposition'
  | 'transfer'
  | 'transport'
  | 'guardian';

/** Begins the keys of one kind of it. */
export const entriesOf = (kind: Kind, chartId: string) => `${entriesFor(chartId)}${kind}:`;

/** Of a transfer, a transport or a guardian's consent: a chart that can be completed needs it no more. */
export const isRequest = (key: string) => /^chart:[^:]+:(transfer|transport|guardian):/.test(key);

/** `what` is the record that is corrected, or tells several new ones apart. */
export const entryKey = (kind: Kind, chartId: string, what = 'new') => entriesOf(kind, chartId) + what;
