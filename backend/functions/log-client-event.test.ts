import type { SupabaseClient } from '@supabase/supabase-js';

import { startTestBackend, type TestBackend } from '../testing';

let backend: TestBackend;
let maya: SupabaseClient;
beforeAll(async () => {
  backend = await startTestBackend();
  maya = await backend.signedIn('maya@sentrova.test');
});
afterAll(() => backend.stop());

const event = {
  event: 'navigation',
  occurred_at: '2026-01-01T00:00:00.000Z',
  trace_id: '6f1c0a52-7d0e-4a55-9a33-0d6d7b1f6a10',
  route_name: 'ShiftDetail',
  entity_type: 'shifts',
  correlation_keys: { users_id: null },
};

test('a batch of events is stored whole or not at all, and never for strangers', async () => {
  const log = (events: unknown, client = maya) =>
    client.functions.invoke('log-client-event', { body: { client: 'mobile', events } });

  expect(await log([event, event])).toMatchObject({ data: { logged: 2 }, error: null });
  for (const events of ['none', [event, { ...event, trace_id: 'nonsense' }], [event, {}]]) {
    const { error } = await log(events);
    expect(error.context.status).toBe(400);
    expect(await error.context.json()).toEqual({ error: expect.any(String) });
  }
  expect((await log([event], backend.client())).error.context.status).toBe(401);
});
