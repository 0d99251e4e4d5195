import { browserWith } from './browser';
import { expect, test } from './journey';
import { resetLink, shown } from './person';

// The browsers that people use keep the pages that they leave. Playwright turns that off by default.
test.use({ launchOptions: { ...browserWith(), ignoreDefaultArgs: ['--disable-back-forward-cache'] } });

const ELSEWHERE = 'http://elsewhere.test/';

for (const isElsewhere of [false, true]) {
  const road = isElsewhere ? 'past another site' : 'at once';
  test(`a browser's back brings nobody to a reset link that was left on a later page, ${road}`, async ({
    backend,
    openApp,
    context,
  }) => {
    await context.route(`${ELSEWHERE}**`, (route) =>
      route.fulfill({ contentType: 'text/html', body: 'Elsewhere' }),
    );
    const page = await openApp({ path: await resetLink(backend, 'vera@sentrova.test') });
    await expect(shown(page, 'vera@sentrova.test')).toBeVisible();
    if (isElsewhere) await page.goto(ELSEWHERE);
    await page.goto(`${backend.url}/?again`);
    await expect(shown(page, 'vera@sentrova.test')).toBeVisible();
    await page.getByRole('button', { name: 'Sign In', exact: true }).click();
    await expect(page.getByRole('heading', { name: 'Welcome!' })).toBeVisible();

    const isFirstPage = () => page.url() === `${backend.url}/`;
    for (let steps = 0; steps < 8 && !isFirstPage(); steps++) {
      // A page that reloads itself at this moment misses the step back, so the loop tries again.
      await page.evaluate(() => void setTimeout(() => history.back())).catch(() => {});
      await page.waitForTimeout(1000);
    }
    expect(isFirstPage()).toBe(true);
    await expect(page.getByRole('heading', { name: 'Welcome!' })).toBeVisible();
    await expect(page.getByRole('heading', { name: 'Set New Password' })).toBeHidden();
  });
}
