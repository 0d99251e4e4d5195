import { useState } from 'react';

/** For a form that may open with an earlier entry that was never saved. */
export function useTakenUp<Draft>(show: (draft: Draft) => void, reset: () => void) {
  const [isTakenUp, setTakenUp] = useState(false);
  return {
    isTakenUp,
    takeUp(draft: Draft) {
      show(draft);
      setTakenUp(true);
    },
    startOver() {
      reset();
      setTakenUp(false);
    },
  };
}
