const endings = new Set<() => void>();

/** Registers what to do at a sign-out, such as ending an open question as if it had been declined. */
export function endsWithSession(end: () => void): void {
  endings.add(end);
}

/** Ends all open questions at a sign-out. The code that asked can go on, and the next user isn't asked. */
export function endQuestions(): void {
  endings.forEach((end) => end());
}
