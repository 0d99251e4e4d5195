/** @jest-environment node */
import { startTestBackend, type TestBackend } from '../testing';

let backend: TestBackend;
beforeAll(async () => {
  backend = await startTestBackend();
});
afterAll(() => backend.stop());

test.each(['terms', 'privacy', 'support'])(
  'the page that the app opens at /%s.html is there',
  async (name) => {
    const answer = await fetch(`${backend.url}/${name}.html`);
    expect([answer.status, await answer.text()]).toEqual([200, expect.stringContaining('Halvoric')]);
  },
);
