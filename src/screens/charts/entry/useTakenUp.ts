import { useState } from 'react';

/** For a form that shows what somebody entered before and didn't save then. */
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
