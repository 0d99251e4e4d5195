import { useUnsentEntries } from '@/contexts/charts/entries';
import { countOf } from '@/lib/text/countOf';

import { StatusStrip } from './StatusStrip';

/** On a patient's card: some of what the user has documented is still on this phone. */
export function UnsentLine({ chartId }: { chartId: string }) {
  const count = useUnsentEntries(chartId).length;
  if (count === 0) return null;
  const label = `${countOf(count, 'entry', 'entries')} not sent yet`;
  return <StatusStrip label={label} icon="cloud-offline-outline" color="#f59e0b" />;
}
