import { startTestBackend, type TestBackend } from '../testing';

let backend: TestBackend;
beforeAll(async () => {
  backend = await startTestBackend();
});
afterAll(() => backend.stop());

test('a path that belongs to no service is told so', async () => {
  const answer = await fetch(`${backend.url}/nowhere`);
  expect(answer.status).toBe(404);
});
