import { entries, useUnsentEntries } from '@/contexts/charts/entries';
import { useStore } from '@/lib/state/store';
import { countOf } from '@/lib/text/countOf';

import { StatusStrip } from './StatusStrip';

/** On a patient's card: some of what the user has documented is still on this phone. */
export function UnsentLine({ chartId }: { chartId: string }) {
  const unsent = useUnsentEntries(chartId);
  const late = useStore(entries.late);
  if (unsent.length === 0) return null;
  const count = countOf(unsent.length, 'entry', 'entries');
  return unsent.some(({ id, refusal }) => refusal || late[id]) ? (
    <StatusStrip label={`${count} not sent yet`} icon="cloud-offline-outline" color="#f59e0b" />
  ) : (
    <StatusStrip label={`${count} being sent`} icon="cloud-upload-outline" color="#f59e0b" />
  );
}
