import { useEffect, useEffectEvent, useRef } from 'react';
import { AppState } from 'react-native';

import { drafts } from '@/services/drafts';

const KEPT_AFTER_MS = 400;

/**
 * Keeps on the phone what somebody is writing, also over the end of the app, and hands it to `restore` the next time.
 * Call what it returns once it is saved or thrown away, and what that returns if it has to stay after all. Leave the key
 * out until the value that is changed has been read.
 */
export function useDraft<Value>(
  key: string | undefined,
  value: Value,
  restore: (draft: Value) => void,
): () => () => void {
  const written = JSON.stringify(value);
  /** What it began with and what was last sent: of these there is nothing to keep. A form may be emptied after sending. */
  const begun = useRef(written);
  const sent = useRef(written);
  /** What the phone holds; undefined until it has been looked up. */
  const kept = useRef<string | null | undefined>(undefined);
  /** It was handed to `restore` and doesn't show yet: its pictures are still being looked up. */
  const isComing = useRef(false);

  const isSettled = () => written === begun.current || written === sent.current;
  const begin = useEffectEvent(() => {
    begun.current = written;
    sent.current = written;
    kept.current = undefined;
    isComing.current = false;
  });
  const takeUp = useEffectEvent((draft: string | null) => {
    kept.current = draft;
    // Whoever typed before the phone could answer goes on with what they typed.
    if (draft === null || draft === written || !isSettled()) return;
    isComing.current = true;
    try {
      restore(JSON.parse(draft) as Value);
    } catch {
      // It isn't one of ours.
      isComing.current = false;
    }
  });
  const keep = useEffectEvent((isUnder: string) => {
    if (isComing.current) return;
    const wanted = isSettled() ? null : written;
    if (kept.current === undefined || kept.current === wanted) return;
    kept.current = wanted;
    void (wanted === null ? drafts.drop(isUnder) : drafts.keep(isUnder, wanted));
  });

  const delay = useEffectEvent(() => (isSettled() ? 0 : KEPT_AFTER_MS));

  useEffect(() => {
    if (!key) return;
    begin();
    let isWanted = true;
    void drafts.read(key).then((draft) => isWanted && takeUp(draft));
    const listener = AppState.addEventListener('change', () => keep(key));
    return () => {
      isWanted = false;
      listener.remove();
      // Nobody loses what they wrote by leaving in the middle of a word.
      keep(key);
    };
  }, [key]);

  useEffect(() => {
    if (!key) return;
    if (written !== begun.current) isComing.current = false;
    // What has been sent must not come back.
    const timer = setTimeout(() => keep(key), delay());
    return () => clearTimeout(timer);
  }, [key, written]);

  return () => {
    const before = sent.current;
    sent.current = written;
    isComing.current = false;
    if (key) {
      kept.current = null;
      void drafts.drop(key);
    }
    return () => {
      sent.current = before;
      if (key) void drafts.keep(key, (kept.current = written));
    };
  };
}
