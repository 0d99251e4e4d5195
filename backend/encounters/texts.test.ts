import { Firm } from './firm';

const STRANGER = '+15557700100';

let firm: Firm;
beforeAll(async () => {
  firm = await Firm.open();
});
afterAll(() => firm.close());

test('a text arrives while a colleague gives the others of its sender to a team', async () => {
  const ids = ['ffffffff-0000-4000-8000-000000000001', '00000000-0000-4000-8000-000000000002'];
  for (const id of ids) {
    await firm.query(
      `insert into public.communication_logs (id, direction, from_number, to_number, body, channel_tag, pending_routing)
       values ($1, 'inbound', $2, texting.office_number(), 'Hello?', 'pending', true)`,
      [id, STRANGER],
    );
  }
  const ada = await firm.signedIn('ada@sentrova.test');
  const move = { p_log_id: ids[0], p_channel_tag: 'sch', p_from_number: STRANGER };
  const [, moved] = await firm.meet<unknown>(
    `select from public.communication_logs where id = '${ids[0]}' for update`,
    [
      () => firm.query('select texting.receive($1, $2)', [STRANGER, 'Is anybody there?']),
      () => ada.rpc('assign_pending_to_channel', move),
    ],
  );
  expect(moved).toMatchObject({ error: null });
  const left = await firm.query(
    `select from public.communication_logs where from_number = $1 and channel_tag = 'pending'`,
    [STRANGER],
  );
  expect(left).toEqual([]);
});
