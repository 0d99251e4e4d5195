import { Fragment, useEffect, useId, useLayoutEffect, type ReactElement, type ReactNode } from 'react';

import { createStore, useStore } from '@/lib/state/store';
import { takeSystemBack } from '@/services/device/systemBack';

const inFront = createStore<{ shown: ReadonlyMap<string, ReactNode> }>({ shown: new Map() });

/**
 * Shows the content where the caller draws it, and also over sheets, questions and covers, but not over the lock. On Android
 * each of these is a window of its own. All of them draw the content, so it stays in sight whichever of them opens or
 * closes.
 */
export function useInFront(content: ReactElement): ReactElement {
  const id = useId();
  useLayoutEffect(() => {
    inFront.change({ shown: new Map(inFront.current().shown).set(id, content) });
    return () => {
      const shown = new Map(inFront.current().shown);
      shown.delete(id);
      inFront.change({ shown });
    };
  }, [id, content]);
  return content;
}

/** Draws the content of `useInFront`. Each window of its own but the lock draws this last. */
export const InFrontOutlet = () =>
  [...useStore(inFront).shown].map(([id, content]) => <Fragment key={id}>{content}</Fragment>);

let covers = 0;

/**
 * For a component that hides everything that is open. Until it goes, the system's back button closes and answers nothing.
 */
export function useCover(): void {
  useEffect(() => {
    covers++;
    const giveSystemBack = takeSystemBack(() => {});
    return () => {
      covers--;
      giveSystemBack();
    };
  }, []);
}

/**
 * Whether a cover hides everything that is open. Windows of their own ask this, because they receive the system's back
 * button themselves.
 */
export const isCovered = () => covers > 0;
