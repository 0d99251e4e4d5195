import type { AccountId } from '@/lib/ids';
import { ownedKey } from '@/services/drafts';

type Kind = 'vitals' | 'treatment' | 'signature';

/** Begins the keys of what somebody has begun to enter for a patient. It waits for its writer. */
export const entriesOf = (writer: AccountId | null | undefined, kind: Kind, chartId: string) =>
  ownedKey(writer, `${kind}:${chartId}:`);

/** `what` is the record that is corrected, or tells several new ones apart. */
export const entryKey = (
  writer: AccountId | null | undefined,
  kind: Kind,
  chartId: string,
  what = 'new',
): string => entriesOf(writer, kind, chartId) + what;
