import { useNavigation } from '@react-navigation/native';
import { useState } from 'react';

import { usePendingResult } from '@/components/editors/useEditedField';
import { useDraft } from '@/components/forms/useDraft';
import { createResultSlot } from '@/lib/state/resultSlot';

/** The note that the reason screen hands back; an empty one clears it. */
export const blockReason = createResultSlot<string>();

interface Draft {
  states: readonly string[];
  note: string;
}

const EMPTY: Draft = { states: [], note: '' };

export type BlockDraft = ReturnType<typeof useBlockDraft>;

/**
 * The states that a scheduler is about to block, for each date. The sheet closes while its note is being written, and opens
 * again afterwards. If it is closed by accident, everything is still there when the date is opened again.
 */
export function useBlockDraft() {
  const { navigate } = useNavigation();
  const [drafts, setDrafts] = useState<Record<string, Draft>>({});
  const [date, setDate] = useState('');
  const [isOpen, setOpen] = useState(false);
  const [isWriting, setWriting] = useState(false);
  const draft = { date, ...(drafts[date] ?? EMPTY) };
  useDraft('dates to close', drafts, setDrafts);

  const change = (changes: Partial<Draft>) =>
    setDrafts(({ [date]: held = EMPTY, ...others }) => {
      const next = { ...held, ...changes };
      return next.states.length > 0 || next.note ? { ...others, [date]: next } : others;
    });
  usePendingResult(blockReason, (note) => change({ note }));

  return {
    /** Null while the sheet is closed. */
    draft: isOpen ? draft : null,
    open(day: string) {
      setDate(day);
      setOpen(true);
    },
    /** Called when the calendar goes behind another screen, and when it comes back. */
    rest(isAway: boolean) {
      if (isAway || !isWriting) return;
      setWriting(false);
      setOpen(true);
    },
    close: () => setOpen(false),
    setStates: (states: readonly string[]) => change({ states }),
    clear: () => change(EMPTY),
    writeNote() {
      setWriting(true);
      navigate('BlockReason', { date, initialReason: draft.note });
    },
  };
}
