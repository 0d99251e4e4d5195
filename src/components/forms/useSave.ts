import { useNavigation } from '@react-navigation/native';
import { useLayoutEffect, useRef, useState } from 'react';

import { randomUuid } from '@/lib/randomUuid';
import { createQueues } from '@/lib/state/createQueue';
import type { Outcome, Task } from '@/services/attempt';
import { isUnanswered, sendAgainIfLost } from '@/services/unsent/lostAnswer';
import { drafts } from '@/services/unsent/drafts';
import { draftPictures } from '@/services/pictures/draftPictures';
import { idFor, newRecordIds, whatBecameOf, type Happening, type Sent } from '@/services/unsent/newRecordIds';

import { useDraft } from './useDraft';
import { useDraftKey } from './useDraftKey';
import { askToDiscard, useLeaveGuard, type Question } from './useLeaveGuard';
import { useSending } from './useSending';

const HANDED_BACK_MS = 400;

const inTurn = createQueues();

/**
 * `then` is where to go, such as `navigation.goBack`. It asks nothing, and waits until the screen is seen again when
 * somebody went elsewhere meanwhile: what must happen in any case belongs into what is sent.
 */
export interface SaveOptions<Entered, Answer, Checked = unknown> extends Outcome<Answer> {
  /** What has to be asked or read before: once, though it may be sent twice. Without an answer nothing is sent. */
  check?: () => Promise<Checked | null | undefined>;
  /**
   * What is being entered, as `useState` gives it. Whoever leaves before it is sent is asked first. `beginAnew` is for a form
   * that was opened again while this was still on its way, where it takes more than to set what it began with.
   */
  entry?: readonly [
    value: Entered,
    set?: (draft: Entered) => unknown,
    beginAnew?: (first: Entered) => unknown,
  ];
  /**
   * Whether there is something to lose in the `entry`. Otherwise whatever differs from how it began. With a plain `false`
   * one leaves freely, also while it is being sent: what isn't sent waits as a draft.
   */
  hasChanges?: boolean;
  /**
   * What isn't sent stays on the phone under this name, also over the end of the app, with the pictures of `pickForForm`. One
   * may then leave while it is sent: that goes on. Without the setter of `entry` only the id under which it went out stays.
   */
  draftKey?: string;
  /** It creates one of many. While one is on its way, the form opens empty for the next. */
  isNew?: boolean;
  /**
   * Whoever sends it keeps it on the phone from then on. One can begin the next at once: what is still on its way isn't
   * taken up as its draft.
   */
  isHandedOver?: boolean;
  /** It corrects a record: what is still on its way from the same form would land on it, and so it waits for that. */
  isInTurn?: boolean;
  /** It can't be sent now, as in a chart that somebody has completed. One leaves freely, and the draft is there later. */
  mustWait?: boolean;
  /** What is asked before leaving. */
  question?: Omit<Question, 'isSending' | 'isFree'>;
  /** For records with a legacy id: `() => newLocalId('shift')`. */
  makeId?: () => string;
}

/**
 * One way to send what somebody has entered: once at a time, with a failure told and everything kept for another try, and
 * then away from the screen. `send` gets the id for a new record, which belongs to the `entry` as it was sent: after a lost
 * answer that is sent once more by itself, and however often it is sent there is one. What is entered next is another.
 */
export function useSave<Answer, Entered = undefined, Checked = unknown>(
  send: (id: string, checked: Checked) => Promise<Answer | false>,
  options: SaveOptions<Entered, Answer, Checked> = {},
) {
  const { check, entry, question, isHandedOver, isNew = false, makeId = randomUuid } = options;
  const { isSending, run } = useSending();
  const [value, restore, beginAnew = restore] = entry ?? [];
  const written = JSON.stringify(value);
  /** How it began, or how it was left after it was sent. That shows with the next render. */
  const [settled, setSettled] = useState({ written, isSent: false, isNext: false });
  if (settled.isNext) setSettled({ written, isSent: true, isNext: false });
  const isLeft = settled.isSent && written === settled.written;
  const hasChanges = !isLeft && (options.hasChanges ?? written !== settled.written);
  /** Whoever has no network must be able to go on with something else. */
  const [gotNoAnswer, setGotNoAnswer] = useState(false);

  const isWithSender = useRef(false);
  const navigation = useNavigation();
  const draftKey = useDraftKey(options.draftKey, isNew, !isSending && written === settled.written);
  const keptAs = restore && draftKey;
  const sent = useRef<Sent>(null);
  const note = (happened: Happening) => void (sent.current = whatBecameOf(sent.current, happened));
  useLayoutEffect(() => note('touched'), [draftKey, written]);
  const idKeptAs = isHandedOver ? undefined : draftKey;
  const dropDraft = useDraft(
    keptAs,
    value,
    (draft) => {
      const isNews = restore?.(draft as Entered);
      // It has waited before.
      if (isNews !== false) setGotNoAnswer(true);
      return isNews;
    },
    (first, tryAgain) => {
      if (isSending) return false;
      if (!navigation.isFocused()) {
        // Its writer may be about to add to it on a screen that lies over this one. What that hands back comes first.
        const unfollow = navigation.addListener('focus', () => {
          unfollow();
          setTimeout(tryAgain, HANDED_BACK_MS);
        });
        return false;
      }
      note('arrived');
      setSettled((before) => ({ ...before, isNext: true }));
      beginAnew?.(first as Entered);
    },
  );
  function forget() {
    note('arrived');
    // By now the draft may be that of the next one.
    if (isWithSender.current) return void (isWithSender.current = false);
    if (idKeptAs && !keptAs) void newRecordIds.hasArrived(idKeptAs);
    dropDraft(() => draftPictures.forgetIn(written));
  }
  function discard(go?: () => void) {
    forget();
    question?.onDiscard?.();
    go?.();
  }
  const asked: Question = {
    ...question,
    canWait: (gotNoAnswer || question?.canWait) && keptAs !== undefined,
    isSending: isSending && entry !== undefined && options.hasChanges !== false && !keptAs,
    // It goes on by itself, and what doesn't arrive is still there.
    isFree: (isSending || options.mustWait) && keptAs !== undefined,
    onDiscard: discard,
  };
  const leave = useLeaveGuard(hasChanges, asked);

  function close(go: () => void) {
    if (isSending) return;
    if (!hasChanges) return go();
    askToDiscard(asked, () => discard(go), go);
  }

  async function checkAndSend(): Promise<Answer | false> {
    const last = sent.current ?? (idKeptAs ? await newRecordIds.find(idKeptAs) : null);
    // A correction makes no record. What is handed over has arrived or was refused, and must get away without a network.
    const id = isHandedOver || options.isInTurn ? makeId() : await idFor(written, last, makeId);
    if (id === null) return false;
    const checked = await check?.();
    if (check && !checked) return false;
    note({ id, words: written });
    if (idKeptAs) await newRecordIds.keep(idKeptAs, { id, words: written });
    const sending = sendAgainIfLost(() => send(id, checked as Checked));
    if (!isHandedOver) return sending;
    isWithSender.current = true;
    const takeBack = dropDraft();
    return sending.catch((refusal: unknown) => {
      isWithSender.current = false;
      takeBack();
      throw refusal;
    });
  }

  function noteFailure(error: unknown): never {
    setGotNoAnswer(isUnanswered(error));
    // Somebody may have deleted what had arrived: whoever tries again after reading so means another one.
    note(isUnanswered(error) ? 'unanswered' : 'refused');
    throw error;
  }

  /** Something else that ends the form, such as deleting its record. Never at the same time as `save`. */
  function finish<Result>(task: Task<Result>, { then, ...outcome }: Outcome<Result> = {}): Promise<boolean> {
    return run(
      async () => {
        const arrive = isNew && keptAs ? drafts.setOut(keptAs) : undefined;
        try {
          const answer = await task();
          if (answer !== false) {
            forget();
            setSettled((before) => ({ ...before, isNext: true }));
          }
          return answer;
        } finally {
          arrive?.();
        }
      },
      { ...outcome, then: then && ((answer) => leave(() => then(answer))) },
    );
  }

  return {
    /** Whether it was sent. Says itself what went wrong, and then keeps everything. */
    save() {
      const send = () => checkAndSend().catch(noteFailure);
      return finish(keptAs && options.isInTurn ? () => inTurn(keptAs, send) : send, options);
    },
    isSending,
    hasChanges,
    /** Where its draft is: a new record's isn't under `draftKey` while the last one is on its way. */
    keptAs,
    finish,
    /** Leaves without asking. */
    leave,
    /** For a form that lies over the screens, where no way back asks: asks first if something would be thrown away. */
    close,
  };
}
