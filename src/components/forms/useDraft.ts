import { useEffect, useEffectEvent, useRef } from 'react';
import { AppState } from 'react-native';

import { drafts } from '@/services/drafts';
import { draftPictures } from '@/services/pictures/draftPictures';

const KEPT_AFTER_MS = 400;

/**
 * Keeps on the phone what somebody is writing, also over the end of the app, and hands it to `restore` the next time, with
 * the `draftPictures` in it. `restore` says false when there is nothing new in it: it has arrived, though no answer told so.
 * Call what it returns once it is saved or thrown away, and what that returns if it has to stay after all. Leave the key
 * out until the value that is changed has been read.
 */
export function useDraft<Value>(
  key: string | undefined,
  value: Value,
  restore: (draft: Value) => unknown,
): () => () => void {
  const written = JSON.stringify(value);
  /** What it began with and what was last sent: of these there is nothing to keep. A form may be emptied after sending. */
  const begun = useRef(written);
  const sent = useRef(written);
  /** What the phone holds; undefined until it has been looked up. */
  const kept = useRef<string | null | undefined>(undefined);
  /** It was handed to `restore` and doesn't show yet. */
  const isComing = useRef(false);

  const isSettled = () => written === begun.current || written === sent.current;
  const begin = useEffectEvent(() => {
    begun.current = written;
    sent.current = written;
    kept.current = undefined;
    isComing.current = false;
  });
  const keep = useEffectEvent((isUnder: string) => {
    if (isComing.current) return;
    const wanted = isSettled() ? null : written;
    if (kept.current === undefined || kept.current === wanted) return;
    kept.current = wanted;
    void (wanted === null ? drafts.drop(isUnder) : drafts.keep(isUnder, wanted));
  });
  const takeUp = useEffectEvent((draft: string | null, isUnder: string) => {
    kept.current = draft;
    // Whoever typed before the phone could answer goes on with what they typed.
    if (draft === null || draft === written || !isSettled()) return;
    isComing.current = true;
    try {
      if (restore(JSON.parse(draft) as Value) !== false) return;
      isComing.current = false;
      keep(isUnder);
    } catch {
      // It isn't one of ours.
      isComing.current = false;
    }
  });

  const delay = useEffectEvent(() => (isSettled() ? 0 : KEPT_AFTER_MS));

  useEffect(() => {
    if (!key) return;
    begin();
    let isWanted = true;
    void readWithPictures(key).then((draft) => isWanted && takeUp(draft, key));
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

async function readWithPictures(key: string): Promise<string | null> {
  const draft = await drafts.read(key);
  return draft && draftPictures.findIn(draft).catch(() => draft);
}
