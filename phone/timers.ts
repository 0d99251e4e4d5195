type Act = (...values: unknown[]) => void;
type Timer = ReturnType<typeof setTimeout>;

/** The timers that the app finds on a phone. When one comes due while they may not run, it waits for `catchUp`. */
export function createTimers(mayRun: () => boolean) {
  const overdue = new Map<Timer, () => void>();

  const startWith =
    (begin: (act: () => void, ms?: number) => Timer) =>
    (act: Act, ms?: number, ...values: unknown[]) => {
      const run = () => act(...values);
      const timer = begin(() => (mayRun() ? run() : overdue.set(timer, run)), ms);
      return timer;
    };
  const stop = (timer?: Timer) => {
    clearTimeout(timer);
    overdue.delete(timer!);
  };

  return {
    timers: {
      setTimeout: startWith(setTimeout),
      setInterval: startWith(setInterval),
      clearTimeout: stop,
      clearInterval: stop,
    },
    catchUp() {
      for (const [timer, run] of overdue) {
        overdue.delete(timer);
        run();
      }
    },
  };
}
