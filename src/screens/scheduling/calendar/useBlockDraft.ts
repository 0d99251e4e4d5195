import { useNavigation } from '@react-navigation/native';
import { useState } from 'react';

import { usePendingResult } from '@/components/editors/useEditedField';
import { createResultSlot } from '@/lib/state/resultSlot';

/** The note that the reason screen hands back; an empty one clears it. */
export const blockReason = createResultSlot<string>();

interface Draft {
  date: string;
  states: readonly string[];
  note: string;
  isOpen: boolean;
}

export type BlockDraft = ReturnType<typeof useBlockDraft>;

/** The states that somebody is about to close. The sheet goes while its note is written, and comes back with all of it. */
export function useBlockDraft() {
  const { navigate } = useNavigation();
  const [draft, setDraft] = useState<Draft | null>(null);
  const [isWriting, setWriting] = useState(false);
  const change = (changes: Partial<Draft>) => setDraft((held) => held && { ...held, ...changes });
  usePendingResult(blockReason, (note) => change({ note }));

  return {
    draft,
    open: (date: string) => setDraft({ date, states: [], note: '', isOpen: true }),
    /** Told whenever the calendar goes behind another screen, or comes back. */
    rest(isAway: boolean) {
      if (isAway || !isWriting) return;
      setWriting(false);
      change({ isOpen: true });
    },
    close() {
      if (isWriting) change({ isOpen: false });
      else setDraft(null);
    },
    setStates: (states: readonly string[]) => change({ states }),
    clear: () => change({ states: [], note: '' }),
    writeNote() {
      if (!draft) return;
      setWriting(true);
      navigate('BlockReason', { date: draft.date, initialReason: draft.note });
    },
  };
}
