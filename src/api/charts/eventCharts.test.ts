/** @jest-environment ./src/testing/withBackend.ts */
import { queries } from '@/services/data/reads';
import { backend, signIn } from '@/testing/backend';
import { MAYA, OWEN } from '@/testing/people';

import { searchSupabaseCharts } from './chartSearch';
import { eventCharts, eventChartCounts, mapRowToCard, type ChartCard } from './eventCharts';
import { myActiveCharts, treatmentsNeedingNotes, unfinishedCharts } from './myCharts';
import { hospitalTransports } from './transports';

const MINUTE_MS = 60_000;

const service = backend.serviceClient();
const minutesAgo = (minutes: number) => new Date(Date.now() - minutes * MINUTE_MS).toISOString();

async function addChart(name: string, fields: Record<string, unknown> = {}): Promise<string> {
  const patient = { patient_record: name, search_name: name.toLowerCase(), reference_event: 'fair' };
  const inserted = service.from('charts').insert({ ...patient, ...fields });
  return (await inserted.select('id').single().throwOnError()).data!.id;
}

const cardRow = async (id: string) =>
  (await service.from('chart_cards').select('*').eq('id', id).single().throwOnError()).data;
const namesOf = (cards: { patientName: string }[]) => cards.map(({ patientName }) => patientName);

beforeAll(async () => {
  await service.from('events').insert({ bubble_id: 'fair', event_name: 'County Fair (A)' }).throwOnError();
  await service
    .from('shifts')
    .insert({ bubble_id: 'mine', provider: MAYA, status: 'Assigned', event: 'fair' })
    .throwOnError();
  await signIn('maya@sentrova.test');
});
beforeEach(() => service.from('charts').delete().eq('reference_event', 'fair').throwOnError());

test.each([true, false])(
  'a card tells the same whether it came with the list or live (minor: %s)',
  async (minor) => {
    const id = await addChart('Ada Lane', {
      patient_age: '0',
      patient_sex: 'Female',
      minor,
      is_alert: false,
      alcohol_involved: true,
      patient_care_team: [MAYA],
      intake_time: '2026-06-06T12:00:00+00:00',
    });
    await service
      .from('chart_treatments')
      .insert({ chart_id: id, treatment_type: 'cpr', performed_at: minutesAgo(1) });
    await service
      .from('guardian_authorizations')
      .insert({ chart_id: id, status: 'completed', authorize_treatment: false, token_expires_at: null })
      .throwOnError();

    const [card] = await eventCharts('fair', MAYA).load();
    const live = mapRowToCard((await cardRow(id)) as never, MAYA);
    expect(Date.parse(card!.intakeTime!)).toBe(Date.parse(live.intakeTime!));
    expect({ ...card, intakeTime: live.intakeTime }).toEqual(live);
    expect(card).toMatchObject({
      patientAge: 0,
      isMinor: minor,
      isMine: true,
      guardian: { authorizeTreatment: false },
    });
    expect(card).toMatchObject({ isAlert: minor ? false : null, triggerTreatments: minor ? ['cpr'] : [] });
  },
);

test('more patients than one answer holds, the newest first, without those whose chart was deleted', async () => {
  const many = Array.from({ length: 1005 }, (_, n) => ({
    patient_record: `Patient ${n}`,
    reference_event: 'fair',
    intake_time: minutesAgo(n),
    is_deleted: n === 3,
    pending_transport: n < 2,
    deletion_status: n < 4 ? 'pending' : null,
    disposition: n === 4 ? 'Transported to Hospital' : null,
  }));
  await service.from('charts').insert(many).throwOnError();
  const cards = await eventCharts('fair', MAYA).load();
  expect(cards).toHaveLength(1004);
  expect(namesOf(cards.slice(0, 4))).toEqual(['Patient 0', 'Patient 1', 'Patient 2', 'Patient 4']);
  expect(await eventChartCounts('fair').load()).toEqual({ tpc: 1004, cip: 1001, ptx: 2, htx: 1 });
});

test('what changes while the cards are loading is in them', async () => {
  const { name, load, take } = eventCharts('fair', MAYA);
  const [ada, ben] = [await addChart('Ada'), await addChart('Ben')];
  const shown = () => namesOf(queries.getQueryData<ChartCard[]>(name)!).sort();
  queries.setQueryData(name, await load());

  const loading = load();
  const cleo = { ...(await cardRow(ada)), id: 'c', patient_name: 'Cleo' };
  take!({ table: 'chart_cards', event: 'INSERT', row: cleo, old: {} });
  take!({ table: 'chart_cards', event: 'DELETE', row: null, old: { id: ben } });
  expect(shown()).toEqual(['Ada', 'Cleo']);
  expect(namesOf(await loading).sort()).toEqual(['Ada', 'Cleo']);

  const elsewhere = { ...cleo, event_id: 'another' };
  take!({ table: 'chart_cards', event: 'UPDATE', row: elsewhere, old: {} });
  expect(shown()).toEqual(['Ada']);
});

test('whoever has waited longest in a full tent is among one’s patients', async () => {
  const waiting = Array.from({ length: 30 }, (_, n) => ({
    patient_record: `Patient ${n}`,
    reference_event: 'fair',
    intake_time: minutesAgo(n),
    patient_care_team: [MAYA],
  }));
  await service.from('charts').insert(waiting).throwOnError();
  expect(namesOf(await myActiveCharts(MAYA, 'fair').load())).toHaveLength(30);
});

test('what somebody left open, by event, also without one; sent back first', async () => {
  const own = { created_by: MAYA, patient_care_team: [MAYA] };
  await addChart('First', { ...own, intake_time: minutesAgo(60) });
  await addChart('Sent back', { ...own, intake_time: minutesAgo(5), chart_review_revision_requested: true });
  await addChart('Done', { ...own, chart_status: 'completed' });
  await addChart('Begun twice', { ...own, deletion_status: 'pending' });
  await addChart('Of Owen', { created_by: OWEN, patient_care_team: [OWEN, MAYA] });
  const lone = await addChart('No event', { ...own, reference_event: null });
  const groups = await unfinishedCharts(MAYA).load();
  const found = groups.map(({ eventName, charts }) => [eventName, namesOf(charts)]);
  expect(found).toContainEqual(['County Fair (A)', ['Sent back', 'First']]);
  expect(found).toContainEqual([null, ['No event']]);
  await service.from('charts').delete().eq('id', lone).throwOnError();
});

test.each([
  ['the patient leaves', { discharge_time: minutesAgo(0) }],
  ['the chart is to be deleted', { deletion_status: 'pending' }],
])('treatments that lack their notes, until %s', async (_, ending) => {
  const kind = { key: 'splint', name: 'Splint', notes_required: true };
  await service.from('treatment_types').upsert(kind, { onConflict: 'key' }).throwOnError();
  const { data: maya } = await service.from('chat_users').select('id').eq('bubble_user_id', MAYA).single();
  const chart_id = await addChart('Ada Lane', { patient_care_team: [MAYA] });
  const given = { chart_id, performed_by: maya!.id, performed_at: minutesAgo(1), treatment_type: 'splint' };
  await service
    .from('chart_treatments')
    .insert([given, { ...given, notes: '' }, { ...given, treatment_type: 'oxygen' }])
    .throwOnError();
  const read = treatmentsNeedingNotes(maya!.id);
  expect(await read.load()).toEqual([
    expect.objectContaining({ chartId: chart_id, treatmentType: 'splint', patientName: 'Ada Lane' }),
  ]);
  await service.from('charts').update(ending).eq('id', chart_id).throwOnError();
  expect(await read.load()).toEqual([]);
});

test('who went to hospital; the date of birth only for who may read the chart', async () => {
  const gone = {
    disposition: 'Transported to Hospital',
    patient_dob: '1990-12-31',
    destination_hospital: 'Mercy',
  };
  await addChart('Without a time', gone);
  await addChart('Earlier', { ...gone, disposition_at: minutesAgo(9), patient_care_team: [MAYA] });
  await addChart('Later', { ...gone, disposition_at: minutesAgo(1) });
  await addChart('', { ...gone, search_name: 'Only searched for', disposition_at: minutesAgo(20) });
  await addChart('Still here');
  const transports = await hospitalTransports('fair').load();
  expect(transports.map(({ patientName, dateOfBirth }) => [patientName, dateOfBirth])).toEqual([
    ['Later', null],
    ['Earlier', '1990-12-31'],
    ['Only searched for', null],
    ['Without a time', null],
  ]);
});

test('finds charts by what somebody remembers, page by page', async () => {
  const mine = { patient_care_team: [MAYA], patient_dob: '1990-12-31' };
  await addChart('Ada Lane', {
    ...mine,
    intake_time: minutesAgo(1),
    bubble_id: '1700000000000x000000000000000777',
  });
  await addChart('Adam Lane', { ...mine, intake_time: minutesAgo(9) });
  await addChart('Ben Lane', { ...mine, intake_time: minutesAgo(5), patient_dob: null });
  const find = async (criteria: Parameters<typeof searchSupabaseCharts>[0]) => {
    const { results, hasMore } = await searchSupabaseCharts(criteria);
    return [namesOf(results).join(), hasMore];
  };
  expect(await find({ patientName: 'LANE', eventName: 'fair (a)', limit: 2 })).toEqual([
    'Ada Lane,Ben Lane',
    true,
  ]);
  expect(await find({ patientName: 'lane', limit: 2, offset: 2 })).toEqual(['Adam Lane', false]);
  expect(await find({ patientName: 'ada', dob: '1990-12-31' })).toEqual(['Ada Lane,Adam Lane', false]);
  expect(await find({ patientName: 'lane', fromDate: minutesAgo(6), toDate: minutesAgo(3) })).toEqual([
    'Ben Lane',
    false,
  ]);
  expect(await find({ patientName: 'l%e' })).toEqual(['', false]);
  await addChart('Zoë O’Brien-Łukasz', mine);
  expect(await find({ patientName: 'zoe obrien-luk' })).toEqual(['Zoë O’Brien-Łukasz', false]);
  expect(await find({ eventName: 'No such event' })).toEqual(['', false]);
  const { results } = await searchSupabaseCharts({ patientName: 'ada lane' });
  expect(results[0]).toMatchObject({ source: 'sv4', eventName: 'County Fair (A)' });
});
