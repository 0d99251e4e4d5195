import { useNavigation, useRoute, type RouteProp } from '@react-navigation/native';
import { useEffect, useEffectEvent, useState } from 'react';

import type { VitalFormParams } from '@/api/charts/rules/vitalSigns';
import type { Vital } from '@/api/charts/vitals';
import { useChart } from '@/contexts/charts/ChartProvider';
import { randomUuid } from '@/lib/randomUuid';
import { serverNow } from '@/services/serverClock';

import { useKeptEntry } from '../entry/useKeptEntry';
import type { VitalRoutes } from './routes';
import { completeTexts, isSameSet, textsOf } from './vitalTexts';

export interface VitalsDraft {
  entry: Entry;
  texts: VitalFormParams;
}

/** Under which the phone keeps a new set that isn't saved. */
export const newSetKey = (chartId: string) => `vitals:${chartId}`;

interface Entry {
  /** Made once, so that a set sent twice is there once. */
  id: string;
  recordedAt: string;
  /** The server may have it, though no answer came. */
  wasSent: boolean;
}

const entryOf = (vital: Pick<Vital, 'id' | 'recordedAt'>): Entry => ({
  id: vital.id,
  recordedAt: vital.recordedAt,
  wasSent: false,
});
const newEntry = () => entryOf({ id: randomUuid(), recordedAt: serverNow() });

/**
 * The set that is entered. Its values stand in the form's own parameters, where the keypads put them, and it stays on
 * the phone until it is saved or thrown away.
 */
export function useVitalsEntry(chartId: string, existing: Vital | undefined) {
  const navigation = useNavigation();
  const { params } = useRoute<RouteProp<VitalRoutes, 'AddVital'>>();
  const { vitals } = useChart();
  const [first] = useState(() => (existing ? entryOf(existing) : newEntry()));
  const [entry, setEntry] = useState(first);
  const [before] = useState(() => completeTexts(existing ? textsOf(existing) : {}));
  const texts = completeTexts({ ...before, ...params });

  const setTexts = (values: VitalFormParams) => navigation.setParams(completeTexts(values));
  const begin = useEffectEvent(() => {
    if (existing && params._systolic === undefined && params._heartRate === undefined) setTexts(before);
  });
  useEffect(() => begin(), []);

  const kept = useKeptEntry<VitalsDraft>({
    draftKey: existing ? `vitals:${existing.id}` : newSetKey(chartId),
    draft: { entry, texts },
    isStored(draft) {
      const stored = existing ? undefined : vitals.find(({ id }) => id === draft.entry.id);
      return stored !== undefined && isSameSet(textsOf(stored), draft.texts);
    },
    show(draft) {
      setEntry({ ...draft.entry, wasSent: true });
      setTexts(draft.texts);
    },
    reset() {
      setEntry(first);
      setTexts(before);
    },
  });

  return {
    entry,
    texts,
    hasChanges: entry.recordedAt !== first.recordedAt || !isSameSet(texts, before),
    change: (changes: Partial<Entry>) => setEntry((held) => ({ ...held, ...changes })),
    ...kept,
  };
}
