import { useState } from 'react';

import { useDraft } from '../../../components/forms/useDraft';

export type Fields<Values extends object> = ReturnType<typeof useFields<Values>>;

/** What a form of the board holds. It outlives the form, and also the app, until the record is made. */
export function useFields<Values extends object>(draftKey: string, empty: Values) {
  const [values, setValues] = useState(empty);
  const dropDraft = useDraft(draftKey, values, (draft) => setValues({ ...empty, ...draft }));
  return {
    values,
    set: (changes: Partial<Values>) => setValues((held) => ({ ...held, ...changes })),
    clear() {
      dropDraft();
      setValues(empty);
    },
  };
}
