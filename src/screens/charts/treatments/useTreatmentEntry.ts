import { useNavigation } from '@react-navigation/native';
import { useState } from 'react';

import { useLeaveGuard } from '@/components/forms/useLeaveGuard';

import { useKeptEntry } from '../entry/useKeptEntry';
import type { TreatmentEntry } from './treatmentEntry';

/** Under which the phone keeps a new treatment that isn't saved. */
export const newTreatmentKey = (chartId: string, preselectedType = '') =>
  `treatment:${chartId}:${preselectedType}`;

interface EntryOptions {
  /** Under which the phone keeps what isn't saved. */
  draftKey: string;
  start: () => TreatmentEntry;
  /** Whether a draft is in the chart already, although no answer told so. */
  isStored: (id: string) => boolean;
}

/** What is entered. It stays on the phone until it is saved or thrown away. */
export function useTreatmentEntry({ draftKey, start, isStored }: EntryOptions) {
  const navigation = useNavigation();
  const [first] = useState(start);
  const [entry, setEntry] = useState(first);
  const hasChanges = JSON.stringify(entry) !== JSON.stringify(first);

  const { dropDraft, ...kept } = useKeptEntry({
    draftKey,
    draft: entry,
    isStored: ({ id }) => id !== first.id && isStored(id),
    show: (draft) => setEntry({ ...draft, wasSent: true }),
    reset: () => setEntry(first),
  });
  const leave = useLeaveGuard(hasChanges, {
    onDiscard: dropDraft,
    // Without a network the next patient can't wait for this one.
    save: entry.wasSent ? { text: 'Keep for later', onPress: () => leave(navigation.goBack) } : undefined,
  });

  return {
    entry,
    change: (changes: Partial<TreatmentEntry>) => setEntry((held) => ({ ...held, ...changes })),
    ...kept,
    dropDraft,
    leave,
  };
}
