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

/** Of the fields that hold text. */
export type TextName<Values> = {
  [Name in keyof Values]: Values[Name] extends string | null | undefined ? Name : never;
}[keyof Values] &
  string;

export interface Form<Values extends object> {
  /** The record with what was changed laid over it. Undefined until it has been read. */
  values: Values | undefined;
  set<Name extends keyof Values>(name: Name, value: Values[Name]): void;
  /** For a text input: `<FormField label="Notes" {...form.field('notes')} />`. */
  field(name: TextName<Values>): Pick<TextInputProps, 'value' | 'onChangeText' | 'readOnly'>;
  /** Several at once. */
  change(values: Partial<Values>): void;
  changes: Partial<Values>;
  hasChanges: boolean;
  canSave: boolean;
  /** The record is gone, and what was typed still shows: tell so with `DeletedMeanwhile`. */
  isGone: boolean;
  isSaving: boolean;
  /** Whether it was saved. Says itself what went wrong, and then keeps everything. */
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
  /** Asks what the record as it was just read calls for besides. Without a yes nothing is sent. */
  confirm?: () => Promise<boolean>;
  /**
   * Texts in which several people write: what others have written meanwhile stays beside one's own. `send` has to fail with
   * `ChangedMeanwhile` when that is more than was read.
   */
  shared?: TextName<Values>[];
  /** The same for texts that others read as instructions: a sentence that both have rewritten is asked about. */
  joined?: TextName<Values>[];
  /**
   * What the screen calls its fields, where that isn't their name here: whoever would overwrite somebody else's change reads
   * what that says.
   */
  labels?: Partial<Record<keyof Values, string>>;
  /** What the screen writes otherwise than the form holds it. Undefined for what can't be told. */
  inWords?: (values: Values) => Partial<Record<keyof Values, unknown>>;
}

interface Edit<Values> {
  changes: Partial<Values>;
  /** The changed fields as they were when somebody began to change them. */
  before: Partial<Values>;
  /** In a draft: what has gone out before this, without an answer. */
  sent?: Partial<Values>[];
}

/**
 * A form over a record. Nothing can be saved before the record has been read, only what changed is sent, and what
 * somebody else changed meanwhile isn't overwritten unasked. A form that creates gives its start values, and sends all of
 * `values` under the `id`, which is made once. A record that is gone is null: what was typed shows until its writer leaves,
 * and stays on the phone unless they throw it away, since they may only not see the record for now.
 *
 * `send` writes all of the `changes`, also what the record seems to say already: it may correct what has got no answer.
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
  /** What got no answer, or a draft says, may be on its way: whoever sets it back to what the record says corrects that. */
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
  /** What its writer has seen: others may change the record while an editor lies over the form. */
  const seen = useRef(stored);
  const isFocused = useIsFocused();
  useEffect(() => {
    // What the editor hands back comes first.
    if (isFocused) queueMicrotask(() => (seen.current = stored));
  });

  function change(values: Partial<Values>, began: Partial<Values> = {}, sent = mayArrive) {
    if (!stored) return;
    const known = seen.current ?? stored;
    const names = Object.keys(values) as (keyof Values)[];
    /** An editor hands back what it was opened with: what others have written meanwhile stays. */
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

  /** What stands there as it was typed here is one's own: only the answer to it got lost. */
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
    // Others may have added to what has arrived without an answer.
    const sent = mayArrive.filter((one) => name in one).map(textIn);
    const before = originOf(textIn(now), textIn(edit.before), sent);
    return mergeTexts(before, textIn(changes), textIn(now), isJoined(name));
  }

  /**
   * The record as it is now. Null if its writer would rather not write over it. What was `seen` they have agreed to write
   * over.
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
    // The question may have stood there for long.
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

  /** What was set back to how the record still reads hasn't arrived: it corrects what may. */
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

  /** What was taken up here has arrived. The record may not tell yet. */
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
      // Whoever may only not see it for now finds their words again.
      question: { ...options.question, canWait: record === null || options.question?.canWait },
      check: () => askBefore(),
      // Where it begins may differ the next time, and it is the same record all the same.
      entry: [isNew ? { changes, before: {} } : { ...edit, sent }, takeUp, startOver],
      hasChanges,
      isNew,
      isInTurn: !isNew,
      draftKey: stored ? draftKey : undefined,
    },
  );

  // A draft may be taken up before the record is read anew, which tells that it has arrived.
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
      // What is typed while it is sent would be lost.
      readOnly: isSending,
    }),
    change: (values) => change(values),
    changes,
    hasChanges,
    canSave: Boolean(record) && hasChanges && !isSending,
    // Whoever deletes it here needn't be told.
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
 * What was picked from a list may be called otherwise there than in the record: its id tells what it is. What was typed is
 * stored without the spaces around it, and "3.2" as "3.20".
 */
function isSameFact(a: unknown, b: unknown): boolean {
  return isSame(factOf(a), factOf(b));
}

function factOf(value: unknown): unknown {
  if (typeof value !== 'string') return (value as { id?: unknown } | null | undefined)?.id ?? value;
  const text = value.trim();
  return Number(text) || text;
}
