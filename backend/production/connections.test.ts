import { Connections } from './connections';
import { databaseAddress } from './testing/copyFirm';

const database = new Connections(databaseAddress('postgres', 'platform'));
afterAll(() => database.close());
const ask = (text: string) =>
  database.asOwner(
    async (sql) => (await sql.query<{ value: unknown }>(`select ${text} as value`)).rows[0]!.value,
  );

test.each([
  ['5::bigint', 5],
  ["date '2027-03-04'", new Date('2027-03-04T00:00:00Z')],
  ["timestamptz '2027-03-04 05:00+01'", new Date('2027-03-04T04:00:00Z')],
  ['1.50::numeric', '1.50'],
  ["interval '90 minutes'", '01:30:00'],
  ["array['a', null]", ['a', null]],
  [`'{"a": 1}'::jsonb`, { a: 1 }],
])('%s comes as from the embedded PostgreSQL', async (text, value) => {
  expect(await ask(text)).toEqual(value);
});

test('work that goes on after a refused query has failed', async () => {
  const work = database.asOwner(async (sql) => {
    await sql.query('select 1 / 0').catch(() => {});
  });
  await expect(work).rejects.toThrow('failed');
  expect(await ask('1')).toBe(1);
});

test('a lost connection fails only the request that used it', async () => {
  const log = jest.spyOn(console, 'error').mockImplementation();
  const lost = database.asOwner(async (sql) => {
    const { rows } = await sql.query<{ id: number }>('select pg_backend_pid() as id');
    await ask(`pg_terminate_backend(${rows[0]!.id})`);
    await sql.query('select 1');
  });
  await expect(lost).rejects.toMatchObject({ status: 503 });
  expect(await ask('1')).toBe(1);
  log.mockRestore();
});
