import { Fragment, useEffect, useId, useLayoutEffect, type ReactElement, type ReactNode } from 'react';

import { createStore, useStore } from '@/lib/state/store';
import { takeSystemBack } from '@/services/device/systemBack';

const inFront = createStore<{ shown: ReadonlyMap<string, ReactNode> }>({ shown: new Map() });

/**
 * Shows the content over sheets, questions and covers too, besides where the caller draws it. On Android each of them is a
 * window of its own. All draw it, so whichever comes or goes meanwhile, it stays in sight.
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

/** What each such window draws last. */
export const InFrontOutlet = () =>
  [...useStore(inFront).shown].map(([id, content]) => <Fragment key={id}>{content}</Fragment>);

let covers = 0;

/** For what hides all that is open: until it goes, the system's back leaves and answers nothing. */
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

/** Windows of their own get the system's back themselves. */
export const isCovered = () => covers > 0;
