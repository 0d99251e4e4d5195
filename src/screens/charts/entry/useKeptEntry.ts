import { useState } from 'react';

import { useDraft } from '@/components/forms/useDraft';
import { useAuth } from '@/contexts/session/AuthProvider';
import { ownedKey } from '@/services/drafts';

interface KeptEntry<Draft> {
  /** Under which the phone keeps what isn't saved. */
  draftKey: string;
  draft: Draft;
  /** Whether the chart has it already, although no answer told so. */
  isStored: (draft: Draft) => boolean;
  show: (draft: Draft) => void;
  /** Shows what the form began with. */
  reset: () => void;
}

/** Keeps what is entered for a patient on the phone until it is saved or thrown away. */
export function useKeptEntry<Draft>({ draftKey, draft, isStored, show, reset }: KeptEntry<Draft>) {
  const [isTakenUp, setTakenUp] = useState(false);
  const { user } = useAuth();
  const dropDraft = useDraft(ownedKey(user?.chatUserId, draftKey), draft, (kept) => {
    if (isStored(kept)) return;
    show(kept);
    setTakenUp(true);
  });
  return {
    /** What shows was entered before, and not saved then. */
    isTakenUp,
    startOver() {
      reset();
      setTakenUp(false);
    },
    dropDraft,
  };
}
