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

test('only whoever may follow the audit feed sees a trace', async () => {
  const manager = await backend.signedIn('marcus@sentrova.test');
  const { data } = await manager
    .from('users')
    .select('bubble_user_id')
    .eq('first_name', 'Maya')
    .single()
    .throwOnError();
  const change = { p_target_bubble_id: data.bubble_user_id, p_updates: { phone: '2125550000' } };
  await manager.rpc('admin_update_user', change).throwOnError();
  const ada = await backend.signedIn('ada@sentrova.test');
  const feed = ada.from('activity_events_top_level').select('trace_id, summary').eq('action', 'user_updated');
  const { data: event } = await feed.single().throwOnError();
  expect(event.summary).toBe('Changed Maya Torres: phone');

  const address = `${backend.url}/admin/technology/monitoring?trace=${event.trace_id}`;
  const pageFor = async (email: string) => {
    const body = new URLSearchParams({ email, password: 'night-shift' });
    return (await fetch(address, { method: 'POST', body })).text();
  };
  expect(await (await fetch(address)).text()).not.toContain('Maya');
  expect(await pageFor('marcus@sentrova.test')).not.toContain('Maya');
  expect(await pageFor('ada@sentrova.test')).toContain('user_row_updated');
});
