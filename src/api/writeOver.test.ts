/** @jest-environment ./src/testing/withBackend.ts */
import { ChangedMeanwhile } from '@/services/data/writeOver';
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

test('an article that is too long for an address can be saved, and not over another’s end', async () => {
  const body = `50 % of_all\\ *radios* 📻 “é”\n`.repeat(1500);
  const item = await newItem({ body });
  await updateSupportItem(item.id, { body: `${body}Mine` }, item);
  await expect(updateSupportItem(item.id, { body: `${body}Theirs` }, item)).rejects.toThrow(ChangedMeanwhile);
  expect((await fetchSupportItem(item.id))!.body).toBe(`${body}Mine`);
});
