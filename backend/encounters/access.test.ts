import { readFileSync } from 'node:fs';
import path from 'node:path';

import { Firm } from './firm';

let firm: Firm;
beforeAll(async () => (firm = await Firm.open()));
afterAll(() => firm.close());

test('of two administrators who take it from each other at once, one stays', async () => {
  await firm.query("update staff.people set user_level = 10 where first_name = 'Elena'");
  const idOf = async (name: string) =>
    (
      await firm.query<{ id: string }>(
        'select bubble_user_id as id from staff.people where first_name = $1',
        [name],
      )
    )[0]!.id;
  const lower = async (editor: string, person: string) => {
    const client = await firm.signedIn(`${editor.toLowerCase()}@sentrova.test`);
    const change = { p_target_bubble_id: await idOf(person), p_updates: { user_level: 7 } };
    return () => client.rpc('admin_update_user', change).then(({ error }) => error?.message);
  };
  const requests = [await lower('Ada', 'Elena'), await lower('Elena', 'Ada')];
  const answers = await firm.meet(
    "select from staff.people where first_name in ('Ada', 'Elena') for update",
    requests,
  );
  expect(answers.filter(Boolean)).toEqual(['Make somebody else an administrator first.']);
});

test('two managers correct the addresses of two new colleagues to the same one at once, and one has it', async () => {
  const people = await firm.query<{ id: string }>(
    `with account as (insert into auth.users (email) values ('devon@else.test'), ('devin@else.test') returning id, email),
     person as (
       insert into staff.people (bubble_user_id, auth_user_id, email, first_name, user_level)
       select email, id, email, 'Devon', 2 from account returning *
     )
     select bubble_user_id as id, activity.start('edge_action', 'contractor_added', null, 'user', bubble_user_id, id)
     from person`,
  );
  const clients = await Promise.all(
    ['marcus', 'ruben'].map((name) => firm.signedIn(`${name}@sentrova.test`)),
  );
  const answers = await firm.meet(
    "select from auth.users where email like '%@else.test' for update",
    people.map(({ id }, index) => () => {
      const correction = { p_target_bubble_id: id, p_updates: { email: 'devon@sentrova.test' } };
      return clients[index]!.rpc('admin_update_user', correction).then(({ error }) => error?.message);
    }),
  );
  expect(answers.filter(Boolean)).toEqual(['devon@sentrova.test already belongs to another user.']);
});

test('the last file of the schema closes what was opened since, however often it runs', async () => {
  const file = readFileSync(path.join(__dirname, '../schema/999_strangers.sql'), 'utf8');
  const run = (sql: string) => firm.query(`do $all$ begin execute $file$${sql}$file$; end $all$`);
  const look = () =>
    firm.query(
      `select has_table_privilege('anon', 'public.shifts', 'select') as is_open, relhastriggers as is_guarded
       from pg_class where oid = 'market.later'::regclass`,
    );
  await run('create table market.later (id integer); grant select on public.shifts to anon');
  expect(await look()).toEqual([{ is_open: true, is_guarded: false }]);
  await run(file);
  await run(file);
  expect(await look()).toEqual([{ is_open: false, is_guarded: true }]);
});
