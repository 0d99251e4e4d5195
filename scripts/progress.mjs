const PATIENCE_MS = 10_000;

/**
 * Shows that some work goes on: in a terminal on one line that is kept up to date, elsewhere with a new line now and then.
 * `detail` returns how far the work has come.
 */
export function showProgress(label, detail = () => '') {
  const startedAt = Date.now();
  const text = () => `${label} … ${Math.round((Date.now() - startedAt) / 1000)} s ${detail()}`.trimEnd();
  const { isTTY } = process.stdout;
  const show = () => process.stdout.write(isTTY ? `\r\x1b[K${text()}` : `${text()}\n`);

  process.stdout.write(isTTY ? label : `${label} …\n`);
  const timer = setInterval(show, isTTY ? 500 : PATIENCE_MS);
  return () => {
    clearInterval(timer);
    show();
    if (isTTY) process.stdout.write('\n');
  };
}
