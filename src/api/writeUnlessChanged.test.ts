/** @jest-environment ./src/testing/withBackend.ts */
import { ChangedMeanwhile, isWritten } from '@/services/unsent/writeUnlessChanged';
import { backend, signIn } from '@/testing/backend';

import { fetchChartRow, updateChart } from './charts/chart';
import { createSupportItem, fetchSupportItem, updateSupportItem } from './support/items';

const service = backend.serviceClient();

beforeAll(() => signIn('marcus@sentrova.test'));
afterEach(() => backend.liftFaults());

const newItem = async (fields: object) => {
  const input = { section: 'policies' as const, title: 'Radios, 100% (old)', active: true, ...fields };
  const { id } = await createSupportItem(input, crypto.randomUUID());
  return (await fetchSupportItem(id))!;
};
const names = (first: string) => ({ patient_first_name: first, patient_sex: 'Male', minor: false });

test('of two who save a patient at the same time one is told, and nothing is lost', async () => {
  const id = crypto.randomUUID();
  await service.from('charts').insert({ id, patient_record: 'Kim Ode', allergies: '' }).throwOnError();
  const asRead = (await fetchChartRow(id))!;
  const saved = await Promise.allSettled(
    ['Ada', 'Bo'].map((first) => updateChart(id, { ...names(first), allergies: 'Latex' }, asRead)),
  );
  const failed = saved.filter(({ status }) => status === 'rejected');
  expect(failed).toEqual([{ status: 'rejected', reason: expect.any(ChangedMeanwhile) }]);
  const now = (await fetchChartRow(id))!;
  expect(now.patient_first_name).toBe(saved[0]!.status === 'fulfilled' ? 'Ada' : 'Bo');

  await updateChart(id, names('Cleo'), now);
  expect((await fetchChartRow(id))!.patient_first_name).toBe('Cleo');

  const notified = (...parties: string[]) => ({ disposition_parties_notified: parties });
  await updateChart(id, notified('security', 'ems_on_scene'), now);
  const then = (await fetchChartRow(id))!;
  await updateChart(id, notified('none'), then);
  await expect(updateChart(id, notified('medical_lead'), then)).rejects.toThrow(ChangedMeanwhile);
});

test('of two who change the middle of a long report at the same time one is told, whatever else they write', async () => {
  const id = crypto.randomUUID();
  const report = (word: string) => 'Walked off. '.repeat(800) + word + ' Seen at the gate.'.repeat(800);
  const changes = (word: string) => ({ ...names('Ada'), disposition_narrative: report(word), allergies: '' });
  await service
    .from('charts')
    .insert({ id, patient_record: 'Kim Ode', ...changes('') })
    .throwOnError();
  const asRead = (await fetchChartRow(id))!;
  const saved = await Promise.allSettled(
    ['Mine', 'Theirs'].map((word) => updateChart(id, changes(word), asRead)),
  );
  expect(saved.filter(({ status }) => status === 'rejected')).toEqual([
    { status: 'rejected', reason: expect.any(ChangedMeanwhile) },
  ]);
});

test('a time that the server has set back is nobody else’s change', async () => {
  const id = crypto.randomUUID();
  await service.from('charts').insert({ id, patient_record: 'Kim Ode' }).throwOnError();
  const asRead = (await fetchChartRow(id))!;
  const ahead = new Date(Date.now() + 4 * 60_000).toISOString();
  const eloped = { disposition: 'Eloped', disposition_at: ahead };
  for (let sent = 0; sent < 2; sent++) await updateChart(id, eloped, asRead);
  const later = { ...eloped, disposition_at: new Date(Date.now() - 3_600_000).toISOString() };
  await expect(updateChart(id, later, asRead)).rejects.toThrow(ChangedMeanwhile);
});

test('a later time isn’t written while the one before stands, whichever way the server writes that', () => {
  const [before, meant] = ['2026-06-06T14:03:27.000Z', '2026-06-06T14:05:00.000Z'];
  expect(isWritten(meant, '2026-06-06T14:03:27+00:00', before)).toBe(false);
  expect(isWritten(meant, '2026-06-06T14:04:10+00:00', before)).toBe(true);
});

test('of two who put in a transport’s time at the same time one is told', async () => {
  const id = crypto.randomUUID();
  await service.from('charts').insert({ id, patient_record: 'Kim Ode' }).throwOnError();
  const asRead = (await fetchChartRow(id))!;
  const at = (minutesAgo: number) => ({
    disposition_at: new Date(Math.floor(Date.now() / 60_000 - minutesAgo) * 60_000).toISOString(),
  });
  await updateChart(id, at(5), asRead);
  await expect(updateChart(id, at(2), asRead)).rejects.toThrow(ChangedMeanwhile);
});

test('what has arrived without an answer can be sent again, but not over what came after it', async () => {
  const item = await newItem({ metadata: { url: 'a,b', category: 'x "y"', hours: [1, null] } });
  const changes = { title: 'Radios', subtitle: 'New', metadata: { url: 'c', category: 'd', a: 1 } };
  for (let sent = 0; sent < 2; sent++) await updateSupportItem(item.id, changes, item);
  expect(await fetchSupportItem(item.id)).toMatchObject(changes);

  await service.from('support_items').update({ subtitle: 'Theirs' }).eq('id', item.id).throwOnError();
  await expect(updateSupportItem(item.id, changes, item)).rejects.toThrow(ChangedMeanwhile);
  expect(await fetchSupportItem(item.id)).toMatchObject({ subtitle: 'Theirs' });
});

test('of two who change the details of an item at the same time one is told, however many there are', async () => {
  const steps = Array.from({ length: 150 }, (_, index) => `${index}. Call the "desk" 📻 at 100 %`);
  const item = await newItem({ metadata: { steps, whoToCall: 'Ada' } });
  const withSteps = { metadata: { steps: [...steps, 'Write it down'], whoToCall: 'Ada' } };
  await updateSupportItem(item.id, withSteps, item);
  const withName = { metadata: { steps, whoToCall: 'Bo' } };
  await expect(updateSupportItem(item.id, withName, item)).rejects.toThrow(ChangedMeanwhile);
  expect(await fetchSupportItem(item.id)).toMatchObject(withSteps);
});

test('an article that is too long for an address can be saved, and not over what another has put into its middle', async () => {
  const half = `50 % of_all\\ *radios* 📻 “é”\n`.repeat(750);
  const item = await newItem({ body: half + half });
  const withWord = (word: string) => updateSupportItem(item.id, { body: half + word + half }, item);
  await withWord('Mine');
  await expect(withWord('Theirs')).rejects.toThrow(ChangedMeanwhile);
  expect((await fetchSupportItem(item.id))!.body).toBe(`${half}Mine${half}`);
});
