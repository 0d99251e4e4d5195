import { useCallback, useEffect, useRef } from 'react';
import { Vibration } from 'react-native';

const BUZZ_MS = 100;
/**
 * How long a code must be out of view before it counts again. Until then the user is probably still holding up the code that
 * was just read.
 */
const SAME_CODE_RESTS_MS = 2_000;

interface Code {
  data: string;
  /** All that the code holds. Browsers have it in `data`. */
  raw?: string;
}

/**
 * Cameras tell of a code many times a second. This passes each on once while it is in view, and none before the last one has
 * been dealt with. The function stays the same, as the browser's camera keeps the first that it is given.
 */
export function useCodeReader(onCode: (text: string) => unknown): (code: Code) => void {
  const handler = useRef(onCode);
  const last = useRef({ text: '', isBusy: false, seenAt: 0 });
  useEffect(() => {
    handler.current = onCode;
  });

  return useCallback(async (code) => {
    const read = textOf(code);
    const { text, isBusy, seenAt } = last.current;
    if (isBusy) return;
    if (read === text && Date.now() - seenAt < SAME_CODE_RESTS_MS) {
      last.current.seenAt = Date.now();
      return;
    }
    last.current = { text: read, isBusy: true, seenAt };
    Vibration.vibrate(BUZZ_MS);
    try {
      await handler.current(read);
    } finally {
      last.current = { text: read, isBusy: false, seenAt: Date.now() };
    }
  }, []);
}

/** Of an identity card, Android's `data` is a summary for people. A missing `raw` comes as the word "null". */
function textOf({ raw, data }: Code): string {
  return raw && raw !== 'null' ? raw : data;
}
