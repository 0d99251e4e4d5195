import { useRef } from 'react';

import { usePendingResult } from '@/components/editors/useEditedField';
import type { ResultSlot } from '@/lib/state/resultSlot';

/**
 * Takes a picker's result, but only on the screen that has opened the picker: a choice that no screen has taken must not
 * reach the next patient. Call the returned function when you open the picker.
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
