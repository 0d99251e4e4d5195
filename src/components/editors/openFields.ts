import { useEffect, useState } from 'react';

import { createStore, useStore } from '@/lib/state/store';

/** The fields that can take an editor's result: how many there are for each screen and field name. */
const waiting = createStore<Record<string, number>>({});

const nameOf = (screenKey: string | undefined, fieldKey: string) => `${screenKey} ${fieldKey}`;

/** Tells the editors that this field is still there. */
export function useOpenField(screenKey: string, fieldKey: string): void {
  const name = nameOf(screenKey, fieldKey);
  useEffect(() => {
    const count = (more: number) => waiting.change({ [name]: (waiting.current()[name] ?? 0) + more });
    count(1);
    return () => count(-1);
  }, [name]);
}

/** Whether the field that opened an editor went away since, as it does when somebody deletes its record. */
export function useIsFieldGone(screenKey: string | undefined, fieldKey: string): boolean {
  const isOpen = Boolean(useStore(waiting)[nameOf(screenKey, fieldKey)]);
  const [wasOpen] = useState(isOpen);
  return wasOpen && !isOpen;
}
