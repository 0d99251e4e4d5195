import { useIsFocused } from '@react-navigation/native';
import { useEffect, useRef, useState } from 'react';
import type { TextInputProps } from 'react-native';

import { changedPart } from '@/lib/text/changedPart';
import { mergeTexts, originOf } from '@/lib/text/mergeTexts';
import { momentOf } from '@/lib/time/instants';
import { askToWriteOver } from '@/services/ask';
import { isUnanswered } from '@/services/unsent/lostAnswer';
import { ChangedMeanwhile } from '@/services/unsent/writeUnlessChanged';

import { nameInWords, valueInWords } from './plainWords';
import { useSave, type SaveOptions } from './useSave';

/** The names of the fields that hold text. */
export type TextName<Values> = {
  [Name in keyof Values]: Values[Name] extends string | null | undefined ? Name : never;
}[keyof Values] &
  string;

export interface Form<Values extends object> {
  /** The record with the user's changes. Undefined while there is no record to show. */
  values: Values | undefined;
  set<Name extends keyof Values>(name: Name, value: Values[Name]): void;
  /** For a text input: `<FormField label="Notes" {...form.field('notes')} />`. */
  field(name: TextName<Values>): Pick<TextInputProps, 'value' | 'onChangeText' | 'readOnly'>;
  /** Changes several fields at once. */
  change(values: Partial<Values>): void;
  changes: Partial<Values>;
  hasChanges: boolean;
  canSave: boolean;
  /**
   * The record is gone while the form has unsaved changes, which still show. The screen tells the user with
   * `DeletedMeanwhile`.
   */
  isGone: boolean;
  isSaving: boolean;
  /** Sends the changes, and returns whether they were saved. If not, the form keeps everything. */
  save(): Promise<boolean>;
  /** See the `finish` of `useSave`. */
  finish: ReturnType<typeof useSave>['finish'];
  /** Leaves without asking. */
  leave(go: () => void): void;
  /** See the `close` of `useSave`. */
  close(go: () => void): void;
  /** See the `keptAs` of `useSave`. */
  keptAs: string | undefined;
}

export interface FormOptions<Values, Answer> extends Omit<
  SaveOptions<never, Answer>,
  'check' | 'entry' | 'hasChanges' | 'isInTurn'
> {
  /**
   * Reads the record anew before it is sent, where no live connection tells what others have changed, and again when `send`
   * fails with `ChangedMeanwhile`.
   */
  readAgain?: () => Promise<Values | null | undefined>;
  /** Asks the user whatever the record, as it was just read, makes necessary. Nothing is sent unless they agree. */
  confirm?: () => Promise<boolean>;
  /**
   * Texts in which several people write. What others have written in the meantime stays beside the user's own text. `send`
   * must fail with `ChangedMeanwhile` if the stored text isn't the one that was read.
   */
  shared?: TextName<Values>[];
  /**
   * As `shared`, for texts that others follow as instructions. If two people have rewritten the same sentence, the user is
   * asked before theirs replaces the other.
   */
  joined?: TextName<Values>[];
  /**
   * What the screen calls its fields, if not by their names here. Users read it when they are asked whether to overwrite
   * somebody else's change.
   */
  labels?: Partial<Record<keyof Values, string>>;
  /**
   * The values that the screen writes in another way than the form holds them. Undefined for a value that can't be put into
   * words.
   */
  inWords?: (values: Values) => Partial<Record<keyof Values, unknown>>;
}

interface Edit<Values> {
  changes: Partial<Values>;
  /** The changed fields as they were when somebody began to change them. */
  before: Partial<Values>;
  /** Only in a draft: earlier changes that were sent, but got no answer. */
  sent?: Partial<Values>[];
}

/**
 * A form that changes a record. Nothing can be saved before the record has been read. Only changed fields are sent, and the
 * user is asked before they overwrite somebody else's change. `send` must write all of the `changes`, even those that the
 * record seems to have already: they may correct an earlier try that got no answer.
 *
 * A form for a new record passes its first values as the record. Its `send` writes all `values`, under the given `id`.
 *
 * A record that is gone is null. What the user typed shows until they leave. With a `draftKey` it stays on the phone unless
 * they discard it, since they may only be unable to see the record for now.
 */
export function useForm<Values extends object, Answer = unknown>(
  record: Values | null | undefined,
  send: (changes: Partial<Values>, values: Values, id: string) => Promise<Answer | false>,
  {
    draftKey,
    readAgain,
    confirm,
    shared = [],
    joined = [],
    labels,
    inWords,
    isNew = false,
    ...options
  }: FormOptions<Values, Answer> = {},
): Form<Values> {
  const [edit, setEdit] = useState<Edit<Values>>({ changes: {}, before: {} });
  const { changes } = edit;
  /**
   * Changes that may still arrive: they got no answer, or come from a draft. If the user sets such a field back to what the
   * record says, that is sent too, to correct what may arrive.
   */
  const [mayArrive, setMayArrive] = useState<Partial<Values>[]>([]);
  const hasChanges = Object.keys(changes).length > 0;
  /** What was saved shows until the record has been read again. */
  const [saved, setSaved] = useState<{ values: Values; over: Values } | null>(null);
  if (saved && !isSame(saved.over, record)) setSaved(null);
  const [lastRead, setLastRead] = useState(record);
  const isNews = record !== null && !isSame(lastRead, record);
  if (isNews) setLastRead(record);
  const shown = record === null && hasChanges ? lastRead : record;
  const stored = shown && (saved?.values ?? shown);
  /** The record as the user has seen it. Others may change it while an editor lies over the form. */
  const seen = useRef(stored);
  const isFocused = useIsFocused();
  useEffect(() => {
    // The editor's result is taken first, and compared with what the user saw before.
    if (isFocused) queueMicrotask(() => (seen.current = stored));
  });

  function change(values: Partial<Values>, began: Partial<Values> = {}, sent = mayArrive) {
    if (!stored) return;
    const known = seen.current ?? stored;
    const names = Object.keys(values) as (keyof Values)[];
    /**
     * The fields get the values that the user has seen, as when an editor is closed without a change. What others have
     * written since then stays.
     */
    const isAsSeen = names.every((name) => isSame(values[name], known[name]));
    setEdit((held) => {
      const next = { changes: { ...held.changes }, before: { ...held.before } };
      for (const name of names) {
        const isBegun = name in held.changes;
        next.changes[name] = values[name];
        next.before[name] = isBegun ? held.before[name] : name in began ? began[name] : known[name];
        const isChanged = !isAsSeen && !isSame(values[name], stored[name]);
        if (isChanged || sent.some((one) => name in one)) continue;
        delete next.changes[name];
        delete next.before[name];
      }
      return next;
    });
  }
  const set: Form<Values>['set'] = (name, value) => change({ [name]: value } as unknown as Partial<Values>);

  const hasArrived = (name: keyof Values, now: Values) =>
    mayArrive.some((sent) => name in sent && isSameFact(sent[name], now[name]));

  /**
   * The changed fields that somebody else has changed too. A field that already holds what the user typed doesn't count: it
   * has arrived, and only its answer got lost.
   */
  function overtakenBy(now: Values): (keyof Values)[] {
    return (Object.keys(changes) as (keyof Values)[]).filter(
      (name) =>
        !shared.includes(name as TextName<Values>) &&
        !isSameFact(edit.before[name], now[name]) &&
        !isSameFact(changes[name], now[name]) &&
        !hasArrived(name, now) &&
        (!isJoined(name) || merge(name, now).doubled.length > 0),
    );
  }

  const isJoined = (name: keyof Values): name is TextName<Values> =>
    joined.includes(name as TextName<Values>);
  function merge(name: TextName<Values>, now: Values) {
    const textIn = (values: Partial<Values>) => String(values[name] ?? '');
    // An earlier version of the user's text may have arrived without an answer, and others may have added to it.
    const sent = mayArrive.filter((one) => name in one).map(textIn);
    const before = originOf(textIn(now), textIn(edit.before), sent);
    return mergeTexts(before, textIn(changes), textIn(now), isJoined(name));
  }

  /**
   * The record as it is now. If somebody else has changed the same fields, the user is asked first: null if they don't want
   * to overwrite that. They have already agreed to overwrite what was `seen`.
   */
  async function recordNow(seen?: Values): Promise<Values | null | undefined> {
    const now = (await readAgain?.()) ?? seen ?? stored;
    const overtaken = now ? overtakenBy(now).filter((name) => !seen || !isSame(seen[name], now[name])) : [];
    if (!now || overtaken.length === 0) return now;
    const words: Partial<Record<keyof Values, unknown>> = inWords?.(now) ?? {};
    const saysNow = (name: keyof Values) => {
      if (isJoined(name)) return merge(name, now).doubled.join('\n');
      const told = name in words ? words[name] : valueInWords(String(name), now[name]);
      return told === undefined && now[name] ? 'changed' : changedPart(edit.before[name], told) || '—';
    };
    const theirs = overtaken
      .map((name) => `\n${labels?.[name] ?? nameInWords(String(name))}: ${saysNow(name)}`)
      .join('');
    const isMine = await askToWriteOver(theirs);
    // Others may have changed the record again while the user was answering.
    return isMine ? recordNow(now) : null;
  }

  async function askBefore(seen?: Values): Promise<Values | null | undefined> {
    const now = await recordNow(seen);
    return now && confirm && !(await confirm()) ? null : now;
  }

  async function sendOver(now: Values, id: string): Promise<{ answer: Answer | false; values: Values }> {
    const sent = withOthers(now);
    const values = { ...now, ...sent };
    try {
      return { answer: await send(sent, values, id), values };
    } catch (failure) {
      if (!isNew && isUnanswered(failure)) setMayArrive((before) => [...before, changes]);
      if (!(failure instanceof ChangedMeanwhile)) throw failure;
      const next = await askBefore(now);
      return next ? sendOver(next, id) : { answer: false, values };
    }
  }

  function withOthers(now: Values): Partial<Values> {
    const written = [...shared, ...joined].filter((name) => name in changes);
    return { ...changes, ...Object.fromEntries(written.map((name) => [name, merge(name, now).text])) };
  }

  /**
   * The fields of a draft that haven't arrived. A field that was set back to what the record says counts too, since it
   * corrects an earlier change that may still arrive.
   */
  function unsavedOf({ changes: drafted, before }: Edit<Values>): (keyof Values)[] {
    // An older app's draft may tell of fields that are no more.
    return (Object.keys(stored ?? {}) as (keyof Values)[]).filter(
      (name) =>
        name in drafted &&
        (!isSameFact(drafted[name], stored?.[name]) || isSameFact(before[name], stored?.[name])),
    );
  }

  function takeUp(draft: Edit<Values>): boolean {
    const { changes: drafted, before, sent = [] } = draft;
    const unsaved = unsavedOf(draft);
    if (unsaved.length === 0) return false;
    const said = Object.fromEntries(unsaved.map((name) => [name, drafted[name]])) as Partial<Values>;
    change(said, isNew ? {} : before, sent);
    if (!isNew) setMayArrive([...sent, said]);
    return true;
  }

  /** The draft in this form has arrived. A changed record still shows it, as it may not have been read again yet. */
  function startOver() {
    setEdit({ changes: {}, before: {} });
    setMayArrive([]);
    const names = Object.keys(changes) as (keyof Values)[];
    const isOld = names.some((name) => isSame(edit.before[name], stored?.[name]));
    if (!record || !stored || !isOld || isNew) return;
    setSaved({ values: { ...stored, ...changes }, over: record });
  }

  const sent = mayArrive.filter((one) => !isSame(one, changes));
  const {
    save,
    isSending,
    hasChanges: isUnsaved,
    finish,
    leave,
    close,
    keptAs,
  } = useSave(
    async (id, now: Values) => {
      if (!record) return false;
      const { answer, values } = await sendOver(now, id);
      if (answer !== false) {
        setEdit({ changes: {}, before: {} });
        setMayArrive([]);
        setSaved({ values, over: record });
        seen.current = values;
      }
      return answer;
    },
    {
      ...options,
      // A user who only can't see the record for now finds their text again later.
      question: { ...options.question, canWait: record === null || options.question?.canWait },
      check: () => askBefore(),
      // A new record's first values may differ the next time. They are left out, so that its draft still counts as the same
      // record.
      entry: [isNew ? { changes, before: {} } : { ...edit, sent }, takeUp, startOver],
      hasChanges,
      isNew,
      isInTurn: !isNew,
      draftKey: stored ? draftKey : undefined,
    },
  );

  // A draft may be restored before the record has been read again. If the record then shows that the draft has arrived,
  // nothing is left to save.
  if (isNews && record && mayArrive.length > 0 && !isSending && unsavedOf(edit).length === 0) {
    setEdit({ changes: {}, before: {} });
    setMayArrive([]);
  }

  const values = stored ? { ...stored, ...changes } : undefined;
  return {
    values,
    set,
    field: (name) => ({
      value: (values?.[name] as string | null | undefined) ?? '',
      onChangeText: (text) => set(name, text as Values[typeof name]),
      // Text that is typed while the form is being sent would be lost.
      readOnly: isSending,
    }),
    change: (values) => change(values),
    changes,
    hasChanges,
    canSave: Boolean(record) && hasChanges && !isSending,
    // While the user deletes the record here, they needn't be told that it is gone.
    isGone: record === null && isUnsaved && !isSending,
    isSaving: isSending,
    save,
    finish,
    leave,
    close,
    keptAs,
  };
}

function isSame(a: unknown, b: unknown): boolean {
  return Object.is(a, b) || JSON.stringify(a) === JSON.stringify(b) || momentOf(a) === momentOf(b);
}

/**
 * Whether two values mean the same. Something that was picked from a list is compared by its id, since the record may have
 * another name for it. Texts are compared without the spaces around them, and numbers by their value: "3.2" may be stored as
 * "3.20".
 */
function isSameFact(a: unknown, b: unknown): boolean {
  return isSame(factOf(a), factOf(b));
}

function factOf(value: unknown): unknown {
  if (typeof value !== 'string') return (value as { id?: unknown } | null | undefined)?.id ?? value;
  const text = value.trim();
  return Number(text) || text;
}
