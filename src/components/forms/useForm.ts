import { useRef, useState } from 'react';

import { explainError } from '@/lib/text/errorText';
import { showAlert } from '@/services/alert';

import { useDraft } from './useDraft';
import { useLeaveGuard } from './useLeaveGuard';

export interface Form<Values extends object> {
  /** The record with what was changed laid over it. Undefined until it has been read. */
  values: Values | undefined;
  set<Name extends keyof Values>(name: Name, value: Values[Name]): void;
  changes: Partial<Values>;
  hasChanges: boolean;
  canSave: boolean;
  isSaving: boolean;
  /** Whether it was saved. Says itself what went wrong, and then keeps everything. */
  save(): Promise<boolean>;
  /** Leaves without asking. */
  leave(go: () => void): void;
}

interface FormOptions {
  failureTitle?: string;
  failureMessage?: string;
  /** What to do about a failure, below what it was. */
  failureAdvice?: string;
  /** For forms that save each field by itself, and so never hold anything back. */
  asksBeforeLeaving?: boolean;
  /** For forms with long texts: what isn't saved stays on the phone under this name, also over the end of the app. */
  draftKey?: string;
}

/**
 * A form over a record. Nothing can be saved before the record has been read, only what changed is sent, and what
 * somebody else changed meanwhile isn't overwritten unasked. A form that creates gives its start values.
 */
export function useForm<Values extends object>(
  record: Values | null | undefined,
  send: (changes: Partial<Values>, before: Values) => Promise<unknown>,
  {
    failureTitle = 'Not saved',
    failureMessage = 'Please try again.',
    failureAdvice,
    asksBeforeLeaving = true,
    draftKey,
  }: FormOptions = {},
): Form<Values> {
  const [changes, setChanges] = useState<Partial<Values>>({});
  const [isSaving, setSaving] = useState(false);
  /** The fields as they were when somebody began to change them. */
  const before = useRef<Partial<Values>>({});
  const saving = useRef(false);
  const hasChanges = Object.keys(changes).length > 0;
  const dropDraft = useDraft(record ? draftKey : undefined, changes, (draft) => {
    for (const name of Object.keys(draft) as (keyof Values)[]) set(name, draft[name]!);
  });
  const leave = useLeaveGuard(hasChanges && asksBeforeLeaving, { onDiscard: dropDraft });

  function set<Name extends keyof Values>(name: Name, value: Values[Name]): void {
    if (!record) return;
    if (!(name in before.current)) before.current[name] = record[name];
    setChanges((held) => {
      const { [name]: _, ...others } = held;
      return isSame(value, record[name]) ? (others as Partial<Values>) : { ...held, [name]: value };
    });
  }

  async function save(): Promise<boolean> {
    if (!record || saving.current) return false;
    const names = Object.keys(changes) as (keyof Values)[];
    // What stands there as it was typed here is one's own: only the answer to it got lost.
    const isOvertaken = names.some(
      (name) => !isSame(before.current[name], record[name]) && !isSame(changes[name], record[name]),
    );
    if (isOvertaken && !(await mayOverwrite())) return false;
    saving.current = true;
    setSaving(true);
    try {
      await send(changes, record);
      dropDraft();
      before.current = {};
      setChanges({});
      return true;
    } catch (error) {
      const reason = explainError(error, failureMessage);
      showAlert(failureTitle, failureAdvice ? `${reason}\n\n${failureAdvice}` : reason);
      return false;
    } finally {
      saving.current = false;
      setSaving(false);
    }
  }

  return {
    values: record ? { ...record, ...changes } : undefined,
    set,
    changes,
    hasChanges,
    canSave: Boolean(record) && hasChanges && !isSaving,
    isSaving,
    save,
    leave,
  };
}

function mayOverwrite(): Promise<boolean> {
  return new Promise((resolve) =>
    showAlert(
      'Changed meanwhile',
      'Somebody else has changed this since you began. Save yours all the same?',
      [
        { text: 'Cancel', style: 'cancel', onPress: () => resolve(false) },
        { text: 'Save mine', style: 'destructive', onPress: () => resolve(true) },
      ],
    ),
  );
}

function isSame(a: unknown, b: unknown): boolean {
  return Object.is(a, b) || JSON.stringify(a) === JSON.stringify(b);
}
