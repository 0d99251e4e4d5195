import { Firm } from './firm';

const PHONE = '+16465550177';

let firm: Firm;
beforeAll(async () => {
  firm = await Firm.open();
});
afterAll(() => firm.close());

test('of two recruiters who record the same interview the first one counts', async () => {
  const ruben = await firm.signedIn('ruben@sentrova.test');
  const marcus = await firm.signedIn('marcus@sentrova.test');
  const [interview] = await firm.query<{ id: string }>(
    `select id from public.interviews where status = 'scheduled' limit 1`,
  );
  const { id } = interview!;
  const answers = await firm.meet(`select from public.interviews where id = '${id}' for update`, [
    () => ruben.from('interviews').update({ status: 'no_show' }).eq('id', id),
    () => marcus.rpc('complete_interview', { p_interview_id: id, p_outcome: 'ready_for_onboard' }),
  ]);
  expect(answers.map(({ error }) => error?.message)).toEqual([
    undefined,
    'This interview already has an outcome.',
  ]);
  expect(await firm.query('select status, outcome from public.interviews where id = $1', [id])).toEqual([
    { status: 'no_show', outcome: null },
  ]);
});

test('a text that comes while its team is being switched off waits for another one', async () => {
  const ada = await firm.signedIn('ada@sentrova.test');
  await firm.query(
    `insert into public.communication_logs (direction, from_number, to_number, body, channel_tag)
     values ('outbound', texting.office_number(), $1, 'Your badge is ready', 'ops')`,
    [PHONE],
  );
  // Ada asks to switch off the team's texts before the transaction that adds one has ended.
  await firm.meet<unknown>(`select pg_advisory_xact_lock(1)`, [
    () =>
      firm.query(
        `with received as materialized (select texting.receive($1, 'The gate is blocked') as reply)
         select reply, pg_advisory_xact_lock(1) from received`,
        [PHONE],
      ),
    () => ada.from('admin_groups').update({ sms_active: false }).eq('slug', 'ops').throwOnError(),
  ]);
  expect(
    await firm.query('select body from public.communication_logs where phone = $1 and pending_routing', [
      PHONE,
    ]),
  ).toEqual([{ body: 'The gate is blocked' }]);
});
