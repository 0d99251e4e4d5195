import { entriesFor } from '@/api/charts/uncharted';

type Kind =
  | 'vitals'
  | 'treatment'
  | 'signature'
  | 'demographics'
  | 'disposition'
  | 'transfer'
  | 'transport'
  | 'guardian';

/** The start of the keys of all drafts of one kind for a chart. */
export const entriesOf = (kind: Kind, chartId: string) => `${entriesFor(chartId)}${kind}:`;

/** Whether a draft is about a transfer, a transport or a guardian's consent. A chart can be completed without these. */
export const isRequest = (key: string) => /^chart:[^:]+:(transfer|transport|guardian):/.test(key);

/** `what` is the id of the record that is corrected, or tells several new entries apart. */
export const entryKey = (kind: Kind, chartId: string, what = 'new') => entriesOf(kind, chartId) + what;
