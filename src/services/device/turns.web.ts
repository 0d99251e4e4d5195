/**
 * Runs tasks with the same name one after another, also across tabs. Pages without a secure connection have no locks, so
 * there the tasks don't wait.
 */
export async function inTurn<Result>(name: string, run: () => Promise<Result>): Promise<Result> {
  return navigator.locks ? navigator.locks.request(name, run) : run();
}
