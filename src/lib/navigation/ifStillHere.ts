/**
 * For what a screen does once it has an answer, such as closing. Whoever has gone to another screen meanwhile stays there:
 * without this, the screen in front would close in place of the one that asked.
 */
export const ifStillHere =
  <Answer extends unknown[]>(navigation: { isFocused: () => boolean }, go: (...answer: Answer) => unknown) =>
  (...answer: Answer): void => {
    if (navigation.isFocused()) go(...answer);
  };
