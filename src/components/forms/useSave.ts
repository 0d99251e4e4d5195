import { useNavigation } from '@react-navigation/native';
import { useLayoutEffect, useRef, useState } from 'react';

import { randomUuid } from '@/lib/randomUuid';
import { createQueues } from '@/lib/state/createQueue';
import { useAfterTyping } from '@/lib/state/useAfterTyping';
import { useOneAtATime } from '@/lib/state/useOneAtATime';
import { attempt, type Outcome, type Task } from '@/services/attempt';
import { isUnanswered, sendAgainIfLost } from '@/services/unsent/lostAnswer';
import { drafts } from '@/services/unsent/drafts';
import { draftPictures } from '@/services/pictures/draftPictures';
import { idFor, newRecordIds, whatBecameOf, type Happening, type Sent } from '@/services/unsent/newRecordIds';

import { useDraft } from './useDraft';
import { useDraftKey } from './useDraftKey';
import { askToDiscard, useLeaveGuard, type Question } from './useLeaveGuard';

const HANDED_BACK_MS = 400;

const inTurn = createQueues();

/**
 * `then` leaves the form after saving, such as `navigation.goBack`. If the user has gone to another screen by then, it waits
 * until they come back. So whatever must happen in any case belongs in `send`.
 */
export interface SaveOptions<Entered, Answer, Checked = unknown> extends Outcome<Answer> {
  /**
   * Asks or reads what is needed before sending. It runs only once, even if `send` runs several times. If it returns
   * nothing, nothing is sent.
   */
  check?: () => Promise<Checked | null | undefined>;
  /**
   * What the user is entering, as `useState` gives it. They are asked before they leave and lose it. `beginAnew` resets a
   * form that was opened again before its last entry had arrived. It is only needed if setting the first value isn't enough.
   */
  entry?: readonly [
    value: Entered,
    set?: (draft: Entered) => unknown,
    beginAnew?: (first: Entered) => unknown,
  ];
  /**
   * Whether the user would lose something by leaving. By default, this is so once the `entry` differs from its first value.
   * With `false` they can always leave without a question, even while the entry is being sent.
   */
  hasChanges?: boolean;
  /**
   * The key under which the phone keeps the entry until it is sent, with the pictures of `pickForForm`, even if the app is
   * closed. The user may then leave while it is being sent. If the `entry` has no setter, the phone only keeps the id of the
   * new record.
   */
  draftKey?: string;
  /** The form creates one of many records. While one is being sent, the form opens empty for the next. */
  isNew?: boolean;
  /**
   * `send` passes the entry on to something that keeps it on the phone until it is sent. The user can begin the next entry
   * at once, and the last one doesn't come back as a draft.
   */
  isHandedOver?: boolean;
  /**
   * The form corrects a record. A correction waits until the one before has been sent, which would otherwise overwrite it.
   */
  isInTurn?: boolean;
  /**
   * The entry can't be sent now, for example because somebody has completed the chart. The user can leave without a
   * question, and finds the draft later.
   */
  mustWait?: boolean;
  /** What is asked before leaving. */
  question?: Omit<Question, 'isSending' | 'isFree'>;
  /** Makes the id of a new record. For records with a legacy id, this is `() => newLocalId('shift')`. */
  makeId?: () => string;
}

/**
 * Sends what the user has entered, one try at a time. If that fails, the user reads why, and everything stays for another
 * try. Otherwise `then` is called, which usually leaves the screen. `send` gets the id for a new record, and may run several
 * times with the same one.
 *
 * When the server's answer is lost, the entry may have arrived all the same. So a new record is sent again under the same
 * id, and exists only once; if the user has changed it since, the server is asked first whether it has arrived. A correction
 * (see `useForm`) remembers what was sent and may still arrive, and the next try corrects that too.
 */
export function useSave<Answer, Entered = undefined, Checked = unknown>(
  send: (id: string, checked: Checked) => Promise<Answer | false>,
  options: SaveOptions<Entered, Answer, Checked> = {},
) {
  const { check, entry, question, isHandedOver, isNew = false, makeId = randomUuid } = options;
  const [isSending, runAlone] = useOneAtATime();
  const [value, restore, beginAnew = restore] = entry ?? [];
  const written = JSON.stringify(value);
  /**
   * The value with which there is nothing to lose: the first one, or the one that the form showed after sending. As that
   * only shows in the next render, `isNext` says that it is still to be noted.
   */
  const [settled, setSettled] = useState({ written, isSent: false, isNext: false });
  if (settled.isNext) setSettled({ written, isSent: true, isNext: false });
  const isLeft = settled.isSent && written === settled.written;
  const hasChanges = !isLeft && (options.hasChanges ?? written !== settled.written);
  /** The last try got no answer. Without a network, the user must be able to leave and keep the entry for later. */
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
      // A draft was kept for later before, so the user may do that again.
      if (isNews !== false) setGotNoAnswer(true);
      return isNews;
    },
    (first, tryAgain) => {
      if (isSending) return false;
      if (!navigation.isFocused()) {
        // The user may be about to add to the entry in an editor that lies over this form. The editor's result comes first.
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
    // The entry was handed over and has no draft any more. The draft that is there now may be that of the next entry.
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
    // Sending goes on after the user has left, and if it fails, the draft is still there.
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
    // Before a new record is sent again, the server may have to be asked whether an earlier try has arrived. A correction
    // needs no such question, since it creates no record. Nor does an entry that is handed over: it can't get lost, and must
    // be accepted without a network.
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
    // After a refusal, the same entry may mean another record: an earlier try may have arrived, and somebody may have
    // deleted it.
    note(isUnanswered(error) ? 'unanswered' : 'refused');
    throw error;
  }

  function end<Result>(task: Task<Result>, { then, ...outcome }: Outcome<Result>): Promise<boolean> {
    return attempt(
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

  const sendTyped = useAfterTyping(() => {
    const send = () => checkAndSend().catch(noteFailure);
    return end(keptAs && options.isInTurn ? () => inTurn(keptAs, send) : send, options);
  });

  return {
    /** Sends the entry, and returns whether it was sent. If not, the form keeps everything. */
    save: async () => (await runAlone(sendTyped)) ?? false,
    isSending,
    hasChanges,
    /** The key of the form's draft. For a new record it may differ from `draftKey`: see `useDraftKey`. */
    keptAs,
    /** Runs something else that ends the form, such as deleting its record. It never runs at the same time as `save`. */
    finish: async <Result>(task: Task<Result>, outcome: Outcome<Result> = {}) =>
      (await runAlone(() => end(task, outcome))) ?? false,
    /** Leaves without asking. */
    leave,
    /**
     * Closes a form that lies over the screens, where going back asks nothing. If something would be lost, this asks first.
     */
    close,
  };
}
