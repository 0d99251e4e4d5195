/** What has the same name runs one after another, also in other tabs. Pages from an unsafe address can't ask for turns. */
export async function inTurn<Result>(name: string, run: () => Promise<Result>): Promise<Result> {
  return navigator.locks ? navigator.locks.request(name, run) : run();
}
