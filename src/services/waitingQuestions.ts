const endings = new Set<() => void>();

/** Tells how to end, as if it were declined, what waits for an answer of whoever is signed in. */
export function endsWithSession(end: () => void): void {
  endings.add(end);
}

/** For the sign-out. Whatever waits for an answer goes on, and the next person is asked nothing of it. */
export function endQuestions(): void {
  endings.forEach((end) => end());
}
