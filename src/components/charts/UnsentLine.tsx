import { dictations } from '@/contexts/charts/dictations';
import { entries, useUnsentEntries } from '@/contexts/charts/entries';
import { photos } from '@/contexts/charts/photos';
import { useStore } from '@/lib/state/store';
import { countOf } from '@/lib/text/countOf';

import { StatusStrip } from './StatusStrip';

/** On a patient's card: some of what the user has documented is still on this phone. */
export function UnsentLine({ chartId }: { chartId: string }) {
  const unsent = useUnsentEntries(chartId);
  const late = useStore(entries.late);
  const spoken = Object.values(useStore(dictations.items)).filter((said) => said?.chartId === chartId);
  const lateFiles = useLatePhotos(chartId) + spoken.length;
  if (unsent.length + lateFiles === 0) return null;
  const count = countOf(unsent.length + lateFiles, 'entry', 'entries');
  return lateFiles > 0 || unsent.some(({ id, refusal }) => refusal || late[id]) ? (
    <StatusStrip label={`${count} not sent yet`} icon="cloud-offline-outline" color="#f59e0b" />
  ) : (
    <StatusStrip label={`${count} being sent`} icon="cloud-upload-outline" color="#f59e0b" />
  );
}

/** Counts the patient's photos that couldn't be sent at once. Photos that are being uploaded show their own progress. */
function useLatePhotos(chartId: string): number {
  const late = useStore(photos.late);
  return Object.values(useStore(photos.items)).filter((photo) => photo?.chartId === chartId && late[photo.id])
    .length;
}
