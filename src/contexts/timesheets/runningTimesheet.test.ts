/** @jest-environment ./src/testing/withBackend.ts */
import { backend, signIn } from '@/testing/backend';

import { createRunningTimesheet } from './runningTimesheet';

const service = backend.serviceClient();
const until = async (isSo: () => boolean) => {
  for (let tries = 0; tries < 200 && !isSo(); tries++)
    await new Promise((resolve) => setTimeout(resolve, 50));
  expect(isSo()).toBe(true);
};

let maya: string;
let running: ReturnType<typeof createRunningTimesheet>;
let stop: () => void;
beforeEach(async () => {
  await service.from('timesheets').delete().not('id', 'is', null).throwOnError();
  maya = await signIn('maya@sentrova.test');
  running = createRunningTimesheet();
  stop = running.follow({ chatUserId: maya });
});
afterEach(() => stop());

const categoryNow = () => running.current().activeAdmin?.category;

test('two taps start one, and what happens to it elsewhere shows by itself', async () => {
  const { start, update, end } = running.operations;
  const [id, again] = await Promise.all([start({ category: 'Load In' }), start({ category: 'Load Out' })]);
  expect(again).toBe(id);
  expect(running.current()).toMatchObject({ acting: false, activeAdmin: { id, category: 'Load In' } });
  await backend.fault({ kind: 'fail', path: '/rest/v1/timesheets', method: 'GET', times: null });
  await update(id, { category: 'Load Out' });
  expect(categoryNow()).toBe('Load Out');
  await backend.liftFaults();

  await service.from('timesheets').update({ status: 'Discarded' }).eq('id', id).throwOnError();
  // A reviewer has discarded the entry, so it is no failure if its owner ends it now.
  await end(null);
  await until(() => running.current().activeAdmin === null);
  running.forget();
  await expect(start({ category: 'Load In' })).rejects.toThrow('Not authenticated with Supabase');
});

test('an answer that was asked for before a change doesn’t take it back', async () => {
  const { start, update, refresh } = running.operations;
  const id = await start({ category: 'Load In' });
  const { fetch } = globalThis;
  let letGo = () => {};
  const held = new Promise<void>((resolve) => (letGo = resolve));
  const asked = jest.spyOn(globalThis, 'fetch').mockImplementationOnce(async (...request) => {
    const answer = await fetch(...request);
    await held;
    return answer;
  });
  const refreshed = refresh();
  await until(() => asked.mock.calls.length > 0);
  await update(id, { category: 'Load Out' });
  letGo();
  await refreshed;
  expect(categoryNow()).toBe('Load Out');
});

test('who looks at the app as somebody else keeps their own, and can’t believe to have ended it', async () => {
  const id = await running.operations.start({ category: 'Load In' });
  const owen = await signIn('owen@sentrova.test');
  stop();
  stop = running.follow({ chatUserId: owen });
  await running.operations.refresh();
  expect(categoryNow()).toBe('Load In');
  await expect(running.operations.end(null)).rejects.toThrow('can’t be ended');
  expect(running.current()).toMatchObject({ acting: false, activeAdmin: { id } });

  // After a sign-out the next user finds nothing of the entry.
  stop();
  running.forget();
  stop = running.follow({ chatUserId: owen });
  await running.operations.refresh();
  expect(running.current().activeAdmin).toBeNull();
});
