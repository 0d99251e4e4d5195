import { useContext, useState } from 'react';
import type { View } from 'react-native';

import { ScrollToContext } from '../screen/scrollTo';

/** A text field, or the view around a field of another kind. */
type FieldView = Pick<View, 'measureLayout'> & { focus?: () => void };

export interface FieldErrorProps {
  error: string | null;
  ref: (field: FieldView | null) => void;
}

/**
 * Shows beside each field what is wrong with it, from the first try to save until it is right:
 *
 *     const fields = useFieldErrors({ name: !name.trim() && 'Enter a name.', … });   // in their order on the screen
 *     const save = () => fields.areFine() && form.save();
 *     <FormField label="Name" {...fields.of('name')} />
 */
export function useFieldErrors<Name extends string>(
  problems: Record<Name, string | false | null | undefined>,
) {
  const [isShowing, setShowing] = useState(false);
  const [views] = useState(() => new Map<Name, FieldView>());
  const scrollTo = useContext(ScrollToContext);
  const [refs] = useState(
    () =>
      Object.fromEntries(
        Object.keys(problems).map((name) => [
          name,
          (view: FieldView | null) =>
            void (view ? views.set(name as Name, view) : views.delete(name as Name)),
        ]),
      ) as Record<Name, FieldErrorProps['ref']>,
  );

  return {
    /** Whether all fields are right. If not, shows what is wrong and jumps to the first such field. */
    areFine(): boolean {
      const first = (Object.keys(problems) as Name[]).find((name) => problems[name]);
      setShowing(first !== undefined);
      const view = first && views.get(first);
      if (view) {
        scrollTo(view);
        view.focus?.();
      }
      return first === undefined;
    },
    of(name: Name): FieldErrorProps {
      return { error: (isShowing && problems[name]) || null, ref: refs[name] };
    },
  };
}
