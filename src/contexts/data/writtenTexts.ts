import { createQueues } from '@/lib/state/createQueue';
import { createStore, useStore } from '@/lib/state/store';
import { explainError, messageOf } from '@/lib/text/errorText';
import { mergeTexts, originOf } from '@/lib/text/mergeTexts';
import { sendAgainIfLost } from '@/services/unsent/lostAnswer';
import { isRefused } from '@/services/unsent/unsentStorage';
import { retrySchedule } from '@/services/unsent/retrySchedule';

/** A text that stays on the phone until the server has it. */
interface UnsentText {
  /** The server's text, as the phone last heard of it. */
  stored: string;
  text: string;
  /** A version that was sent and has no answer yet. It may have arrived. */
  sent?: string;
}

export interface WrittenText extends UnsentText {
  status: 'idle' | 'pending' | 'saving' | 'saved' | 'error';
  /** Why the server has rejected the text. Null if it hasn't. */
  refusal: string | null;
}

/** `now` is the server's text after a save, and `before` the text from which that was made. */
export interface Answer {
  before: string;
  now: string;
}

interface Options {
  /** The texts' name in the phone's storage. */
  kind: string;
  savedAfterMs: number;
  /** Begins the log's line about a failure. */
  tag: string;
  save(key: string, text: string, stored: string): Promise<Answer>;
  /** Reads the server's text. Without this, a version that may have arrived is sent a second time. */
  read?(key: string): Promise<string>;
  /** Called when the server has the whole text. */
  onSaved?(key: string): void;
  /** Somebody else has rewritten the same sentence: both versions are in the text. */
  onDoubled?(key: string): void;
  /** The server has rejected the text, which goes on waiting on the phone. */
  onRefused?(key: string, error: unknown): void;
}

/**
 * Texts in which several people write. They are saved by themselves and merged with what others have written, and what can't
 * be sent waits for its writer on the phone.
 */
export function writtenTexts({ kind, savedAfterMs, tag, save, read, ...then }: Options) {
  const texts = createStore<Record<string, WrittenText | undefined>>({});
  /** Saves each text one version after another: an older one must not replace a newer one. */
  const inTurn = createQueues();
  const work = retrySchedule<UnsentText>({
    kind,
    takeUp(unsent) {
      for (const [key, kept] of unsent) {
        const begun = find(key);
        // The writer may have begun before the phone's copy was read.
        const text = begun ? mergeTexts(begun.stored, begun.text, kept.text).text : kept.text;
        texts.change({ [key]: { ...kept, text, status: 'pending', refusal: null } });
      }
    },
    findUnsent,
    send,
    putAway: () => Object.keys(texts.current()).forEach(forget),
  });
  const { phone, callOff, late, settle } = work;

  const find = (key: string) => texts.current()[key];

  function change(key: string, changes: Partial<WrittenText>): void {
    const before = find(key);
    if (!before) return;
    const written = { ...before, ...changes };
    texts.change({ [key]: written });
    const { stored, text, sent } = written;
    if (isUnsent(written)) phone()?.keep(key, { stored, text, sent });
    else if (isUnsent(before)) phone()?.drop(key);
  }

  /** Shows the server's text, unless the writer's own version still waits to be sent. */
  function open(key: string, stored: string): void {
    if (!isUnsent(find(key)))
      texts.change({ [key]: { stored, text: stored, status: 'idle', refusal: null } });
  }

  function write(key: string, text: string): void {
    change(key, { text, status: 'pending', refusal: null });
    work.sendLater(key, savedAfterMs);
  }

  function forget(key: string): void {
    callOff(key);
    settle(key);
    texts.change({ [key]: undefined });
  }

  /** Saves the text as it is now. False if that failed. */
  function send(key: string): Promise<boolean> {
    work.begin(key);
    return inTurn(key, async () => {
      if (!find(key)) return true;
      change(key, { status: 'saving' });
      try {
        // Another try first reads the server's text, since the last one may have arrived.
        await sendAgainIfLost(() => deliver(key));
        const written = find(key);
        // Somebody has gone on writing, and the next save waits.
        if (isUnsent(written)) change(key, { status: 'pending' });
        else if (written) {
          change(key, { status: 'saved' });
          then.onSaved?.(key);
        }
        return true;
      } catch (error) {
        fail(key, error);
        return false;
      }
    });
  }

  async function deliver(key: string): Promise<void> {
    const writer = phone();
    if (find(key)?.sent !== undefined) await hear(key);
    for (let written = find(key); isUnsent(written); written = find(key)) {
      const { stored, sent = written.text } = written;
      change(key, { sent });
      const { before, now } = await save(key, sent, stored);
      if (phone() !== writer) return forgetArrived(key, sent, writer);
      take(key, before, now);
    }
  }

  /** If the writer was signed out during the save, the text is removed from the phone now that it has arrived. */
  async function forgetArrived(key: string, sent: string, writer: ReturnType<typeof phone>): Promise<void> {
    const kept = new Map(await writer?.readAll()).get(key);
    if (kept?.text === sent) writer?.drop(key);
  }

  async function hear(key: string): Promise<void> {
    const asked = find(key);
    if (!asked || !read) return;
    const now = await read(key);
    const { stored, sent = stored } = find(key) ?? asked;
    // If the writer has only cut off the end of the text, the rest doesn't show whether that has arrived.
    const isAddedTo = now.startsWith(sent) && !stored.startsWith(sent);
    take(key, isAddedTo ? sent : originOf(now, stored, [sent]), now);
  }

  /** Takes over the server's text, together with what the writer has typed since. */
  function take(key: string, before: string, now: string): void {
    const written = find(key);
    if (!written) return;
    const { text, doubled } = mergeTexts(before, written.text, now);
    change(key, { stored: now, text, sent: undefined });
    settle(key);
    if (doubled.length > 0) then.onDoubled?.(key);
  }

  function fail(key: string, error: unknown): void {
    console.warn(tag, messageOf(error));
    if (isRefused(error)) {
      const refusal = explainError(error, 'The server rejected this text.');
      change(key, { status: 'error', refusal, sent: undefined });
      then.onRefused?.(key, error);
    } else if (find(key)) {
      change(key, { status: 'error', refusal: null });
      work.sendAgain(key);
    }
  }

  function findUnsent(): string[] {
    return Object.keys(texts.current()).filter((key) => isUnsent(find(key)));
  }

  return {
    useAll: () => useStore(texts),
    late,
    find,
    writer: work.writer,
    /** The keys of all that the server doesn't have yet. */
    findUnsent,
    open,
    write,
    change,
    send,
    sendAll: work.sendAll,
    forget,
    discard(key: string): void {
      forget(key);
      phone()?.drop(key);
    },
    /** Takes over what others have written in the text. */
    refresh: (key: string) =>
      inTurn(key, async () => {
        await hear(key).catch(() => {});
        if (isUnsent(find(key)) && !work.isWaiting(key)) work.sendLater(key, savedAfterMs);
      }),
    follow: work.follow,
  };
}

export function isUnsent(written: WrittenText | undefined): written is WrittenText {
  return written !== undefined && (written.text !== written.stored || written.sent !== undefined);
}
