import { Faults } from './faults';

test('a fault befalls the requests it names, as often as it says', async () => {
  const faults = new Faults();
  faults.add({ kind: 'fail', path: '/rest/v1/shifts', method: 'POST', times: 2, body: { code: '57014' } });
  faults.add({ kind: 'refuse', path: '/auth/', times: null, status: 429 });
  const statusOf = async (path: string, method: string) =>
    (await faults.next(path, method))?.status ?? 'served';

  expect(await statusOf('/rest/v1/shifts', 'GET')).toBe('served');
  expect(await statusOf('/rest/v1/shifts', 'POST')).toBe(503);
  expect(await statusOf('/rest/v1/shifts', 'POST')).toBe(503);
  expect(await statusOf('/rest/v1/shifts', 'POST')).toBe('served');
  for (let times = 0; times < 3; times++) expect(await statusOf('/auth/v1/token', 'POST')).toBe(429);
  expect(await statusOf('/local/faults', 'DELETE')).toBe('served');
  faults.clear();
  expect(await statusOf('/auth/v1/token', 'POST')).toBe('served');
});
