import { useState } from 'react';

import { sendIdOf } from '@/components/dispatch/sendId';
import { useDraft } from '@/components/forms/useDraft';

export type Fields<Values extends object> = ReturnType<typeof useFields<Values>>;

/** What a form of the board holds. It outlives the form, and also the app, until the record is made. */
export function useFields<Values extends object>(draftKey: string, empty: Values) {
  const [values, setValues] = useState(empty);
  const dropDraft = useDraft(draftKey, values, (draft) => setValues({ ...empty, ...draft }));
  const sendId = sendIdOf(draftKey);
  return {
    values,
    /** Of the record that they make. */
    id: () => sendId.idFor(values),
    set: (changes: Partial<Values>) => setValues((held) => ({ ...held, ...changes })),
    clear() {
      sendId.hasArrived();
      dropDraft();
      setValues(empty);
    },
  };
}
