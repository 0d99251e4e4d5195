import { useCallback, useEffect, useRef } from 'react';
import { Vibration } from 'react-native';

const BUZZ_MS = 100;
/** Whoever still holds up the code that was just dealt with doesn't mean it again. */
const SAME_CODE_RESTS_MS = 2_000;

/**
 * Cameras tell of a code many times a second. This passes each on once, and none before the last one has been dealt
 * with. The function stays the same, as the browser's camera keeps the first that it is given.
 */
export function useCodeReader(onCode: (text: string) => unknown): (code: { data: string }) => void {
  const handler = useRef(onCode);
  const last = useRef({ text: '', isBusy: false, doneAt: 0 });
  useEffect(() => {
    handler.current = onCode;
  });

  return useCallback(async ({ data }) => {
    const { text, isBusy, doneAt } = last.current;
    if (isBusy || (data === text && Date.now() - doneAt < SAME_CODE_RESTS_MS)) return;
    last.current = { text: data, isBusy: true, doneAt };
    Vibration.vibrate(BUZZ_MS);
    try {
      await handler.current(data);
    } finally {
      last.current = { text: data, isBusy: false, doneAt: Date.now() };
    }
  }, []);
}
