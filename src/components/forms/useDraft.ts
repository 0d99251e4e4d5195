import { useEffect, useEffectEvent, useRef } from 'react';
import { AppState } from 'react-native';

import type { AccountId } from '@/lib/ids';
import { drafts, whoWrites } from '@/services/unsent/drafts';
import { draftPictures } from '@/services/pictures/draftPictures';

const KEPT_AFTER_MS = 400;

/**
 * Keeps on the phone what somebody is writing, also over the end of the app, and hands it to `restore` the next time, with
 * the `draftPictures` in it. `restore` says false when there is nothing new in it: it has arrived, though no answer told so.
 * Call what it returns once it is saved or thrown away, and what that returns if it has to stay after all. Leave the key
 * out until the value that is changed has been read.
 *
 * Whoever leaves while it is sent may open it again before it has arrived. For that, give `onGone` when it is saved or thrown
 * away. What another form shows since stays if its writer has gone on with it, and `onGone` isn't called then. Otherwise that
 * form's `beginAnew` gets what it began with. It says false when it can't now, and may call `tryAgain` later.
 */
export function useDraft<Value>(
  key: string | undefined,
  value: Value,
  restore: (draft: Value) => unknown,
  beginAnew: (first: Value, tryAgain: () => void) => unknown = restore,
): (onGone?: () => void) => () => void {
  const written = JSON.stringify(value);
  /** What it began with and what was last sent: of these there is nothing to keep. A form may be emptied after sending. */
  const begun = useRef(written);
  const sent = useRef(written);
  /** What the phone holds; undefined until it has been looked up. */
  const kept = useRef<string | null | undefined>(undefined);
  /** It was handed to `restore` and doesn't show yet. */
  const isComing = useRef(false);
  /** The draft that was taken up, and how it is written here: its pictures may lie elsewhere by now. */
  const takenUp = useRef<{ draft: string; written?: string }>(null);

  const isSettled = () => written === begun.current || written === sent.current;
  const writer = useRef<AccountId>(null);
  const begin = useEffectEvent(() => {
    writer.current = whoWrites();
    begun.current = written;
    sent.current = written;
    kept.current = undefined;
    isComing.current = false;
    takenUp.current = null;
  });
  const keep = useEffectEvent((isUnder: string) => {
    if (isComing.current) return;
    const wanted = isSettled() ? null : written;
    if (kept.current === undefined || kept.current === wanted) return;
    kept.current = wanted;
    void (wanted === null ? drafts.drop(isUnder) : drafts.keep(isUnder, wanted));
  });
  const takeUp = useEffectEvent((draft: string | null, withPictures: string, isUnder: string) => {
    kept.current = draft;
    // Whoever typed before the phone could answer goes on with what they typed.
    if (draft === null || withPictures === written || !isSettled()) return;
    isComing.current = true;
    takenUp.current = { draft };
    try {
      if (restore(JSON.parse(withPictures) as Value) !== false) return;
      isComing.current = false;
      keep(isUnder);
    } catch {
      // It isn't one of ours.
      isComing.current = false;
    }
  });

  const goesOn = useEffectEvent((arrived: string, isUnder: string) => {
    if (kept.current === null) return false;
    const shown = written === takenUp.current?.written ? takenUp.current.draft : written;
    const tryAgain = () => void drafts.settle(isUnder, arrived);
    // In doubt it stays: whoever sends it is asked whether it is another record.
    if (shown !== arrived || beginAnew(JSON.parse(begun.current) as Value, tryAgain) === false) return true;
    sent.current = written;
    kept.current = null;
    return false;
  });

  const delay = useEffectEvent(() => (isSettled() ? 0 : KEPT_AFTER_MS));

  useEffect(() => {
    if (!key) return;
    begin();
    let isWanted = true;
    void drafts.read(key).then(async (draft) => {
      const withPictures = draft && (await draftPictures.findIn(draft).catch(() => draft));
      if (isWanted) takeUp(draft, withPictures ?? '', key);
    });
    const listener = AppState.addEventListener('change', () => keep(key));
    const unfollow = drafts.follow(key, (arrived) => goesOn(arrived, key));
    return () => {
      isWanted = false;
      listener.remove();
      unfollow();
      // Nobody loses what they wrote by leaving in the middle of a word.
      keep(key);
    };
  }, [key]);

  useEffect(() => {
    if (!key) return;
    if (isComing.current && written !== begun.current) {
      isComing.current = false;
      takenUp.current!.written = written;
    }
    // Emptied after sending: the same words would be new ones.
    if (written === begun.current) sent.current = written;
    // What has been sent must not come back.
    const timer = setTimeout(() => keep(key), delay());
    return () => clearTimeout(timer);
  }, [key, written]);

  return (onGone) => {
    const before = sent.current;
    sent.current = written;
    isComing.current = false;
    if (key) {
      kept.current = null;
      if (onGone) void drafts.settle(key, written, writer.current).then((isGone) => isGone && onGone());
      else void drafts.drop(key, writer.current);
    }
    return () => {
      sent.current = before;
      if (key) void drafts.keep(key, (kept.current = written), writer.current);
    };
  };
}
