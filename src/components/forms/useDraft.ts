import { useEffect, useEffectEvent, useRef } from 'react';
import { AppState } from 'react-native';

import type { AccountId } from '@/lib/ids';
import { drafts, whoWrites } from '@/services/unsent/drafts';
import { draftPictures } from '@/services/pictures/draftPictures';

const KEPT_AFTER_MS = 400;

/**
 * Keeps on the phone what the user is writing, even if the app is closed, and passes it to `restore` the next time, with its
 * `draftPictures`. `restore` returns false if the draft has arrived already and only its answer got lost. Leave the key out
 * until the record that is being changed has been read.
 *
 * Call the returned function once the draft is saved or thrown away. It returns another function, which puts the draft back
 * if it has to stay after all.
 *
 * A user may leave while the draft is being sent, and open the form again before it has arrived. For that, pass `onGone`,
 * which is called when the draft is removed. If the user has gone on writing in the form that is open now, the draft stays
 * and `onGone` isn't called. Otherwise the `beginAnew` of that form gets its first value. It returns false if it can't reset
 * the form now, and may call `tryAgain` later.
 */
export function useDraft<Value>(
  key: string | undefined,
  value: Value,
  restore: (draft: Value) => unknown,
  beginAnew: (first: Value, tryAgain: () => void) => unknown = restore,
): (onGone?: () => void) => () => void {
  const written = JSON.stringify(value);
  /** The first value, and the value that was last sent: neither has to be kept. A form may be emptied after sending. */
  const begun = useRef(written);
  const sent = useRef(written);
  /** The draft on the phone. Null if there is none, and undefined until the phone has looked. */
  const kept = useRef<string | null | undefined>(undefined);
  /** The draft was passed to `restore`, but the form doesn't show it yet. */
  const isComing = useRef(false);
  /** The draft that was restored, and the same value as the form writes it now: its pictures may have other addresses. */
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
    // A user who began to type before the draft was read goes on with what they typed.
    if (draft === null || withPictures === written || !isSettled()) return;
    isComing.current = true;
    takenUp.current = { draft };
    try {
      if (restore(JSON.parse(withPictures) as Value) !== false) return;
      isComing.current = false;
      keep(isUnder);
    } catch {
      // The draft wasn't written by this form, or can't be read.
      isComing.current = false;
    }
  });

  const goesOn = useEffectEvent((arrived: string, isUnder: string) => {
    if (kept.current === null) return false;
    const shown = written === takenUp.current?.written ? takenUp.current.draft : written;
    const tryAgain = () => void drafts.settle(isUnder, arrived);
    // In doubt the draft stays.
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
    // The form was emptied after sending. If the same words are typed again, they are a new entry.
    if (written === begun.current) sent.current = written;
    // A value that was sent is removed without a delay, so that it doesn't come back as a draft.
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
