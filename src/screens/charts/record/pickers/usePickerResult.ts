import { useRef } from 'react';

import { usePendingResult } from '@/components/editors/useEditedField';
import type { ResultSlot } from '@/lib/state/resultSlot';

/**
 * Takes what a picker leaves, but only for who has opened it: a choice that nobody took must not reach the next patient.
 * Call what it returns when the picker is opened.
 */
export function usePickerResult<Result>(
  slot: ResultSlot<Result>,
  apply: (result: Result) => void,
): () => void {
  const isAsked = useRef(false);
  usePendingResult(slot, (result) => {
    if (isAsked.current) apply(result);
    isAsked.current = false;
  });
  return () => {
    isAsked.current = true;
  };
}
