import { useInsertionEffect, useRef } from 'react';

/**
 * For a button that ends what somebody types, such as "Save". A busy phone reports the last key and the tap together, and
 * React draws only after both. So the button's function waits until the key is drawn, and then runs in its newest version.
 *
 * A function that a question has kept since an earlier render runs as it was: the answer only counts for what was asked.
 */
export function useAfterTyping<Result>(act: () => Result | Promise<Result>): () => Promise<Result> {
  const newest = useRef(act);
  useInsertionEffect(() => {
    newest.current = act;
  });
  return async () => {
    const isShown = act === newest.current;
    await null;
    return isShown ? newest.current() : act();
  };
}
