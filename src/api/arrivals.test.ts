/** @jest-environment ./src/testing/withBackend.ts */
import type { AccountId, LegacyUserId } from '@/lib/ids';
import { randomUuid } from '@/lib/randomUuid';
import { explainError } from '@/lib/text/errorText';
import { getDataClient } from '@/services/supabaseData';
import { backend, signIn } from '@/testing/backend';
import { inHours } from '@/testing/inHours';
import { HANA, MAYA } from '@/testing/people';

import { addSignature } from './charts/signatures';
import { recordGuardianVerbalConsent, recordGuardianWaiver } from './charts/guardians';
import { createChannel } from './chat/channels';
import { createEventChat } from './chat/eventChats';
import { createFieldChart, newFieldChartIds } from './crew/fieldChart';
import { addIncidentNote } from './crew/incident';
import { appendEventActivityLogEntry } from './dispatch/activityLog';
import { createCadUnit, createIncident, createIncidentLocation } from './dispatch/creation';
import { appendUnitHistoryNote } from './dispatch/unitHistory';
import { addSchedule } from './events/reportSchedules';
import { createFacility } from './facilities';
import { addComment, createFeedPost, type FeedPost } from './feed/posts';
import { createTask } from './home/tasks';
import { createOpsTask } from './opsTasks/tasks';
import { addProjectNote } from './projects/projects';
import { createRequest } from './projects/request';
import { createCampaign } from './recruitment/campaigns';
import { createInterviewSlot, requestInterview } from './recruitment/interviews';
import { createEvent } from './scheduling/events/eventWrites';
import { newLocalId } from './scheduling/newId';
import { createShift } from './scheduling/shifts/shiftWrites';
import { duplicateShifts, newCopiesId } from './shifts/duplication';
import { createSupportItem } from './support/items';
import { submitReport } from './support/reports';
import { sendSms } from './texting/send';
import { submitTraining } from './trainings';
import { providerTurnout, returnItems, saveTurnout } from './turnout/turnouts';
import { createProduct } from './uniforms/products';
import { fetchOrder, insertAdminOrderLog } from './uniforms/order';
import { cancelAdminOrder, processStripeItemRefund } from './uniforms/refunds';
import { shipItems } from './uniforms/shipments';
import { createVenue } from './venues/managed';

const service = backend.serviceClient();
const EVENT = 'fair';
const TIMES = { startDate: inHours(2000), endDate: inHours(2005) };
/** An administrator, who may send everything below. */
const ADA = '1700000000000x000000000000000010' as LegacyUserId;

async function hasArrived(id: string): Promise<boolean> {
  return (await getDataClient().rpc('has_arrived', { id }).throwOnError()).data;
}
async function first(table: string): Promise<{ id: string }> {
  return (await service.from(table).select().limit(1).single().throwOnError()).data;
}

let ada: AccountId;
let eventId: string;
let call: string;
let unit: string;
let chart: string;

beforeAll(async () => {
  const event = { bubble_id: EVENT, event_name: 'Autumn Fair', time_zone: 'America/New_York' };
  const { data } = await service.from('events').insert(event).select('id').single().throwOnError();
  eventId = data.id;
  ada = (await signIn('ada@sentrova.test')) as AccountId;
  [call, unit, chart] = [randomUuid(), randomUuid(), randomUuid()];
  await service.from('cad_incidents').insert({ id: call, event_id: EVENT, incident_num: 900 }).throwOnError();
  await service.from('cad_units').insert({ id: unit, bubble_id: 'cart', event_id: EVENT }).throwOnError();
  await service
    .from('charts')
    .insert({ id: chart, patient_record: 'Kim', reference_event: EVENT })
    .throwOnError();
});
beforeEach(() => signIn('ada@sentrova.test'));

const project = {
  company: '',
  stateCode: 'NY',
  venueName: '',
  venueAddress: '',
  projectType: '',
  expectedAttendance: '',
  requesterName: '',
  onSiteContactName: '',
  onSiteContactPhone: '',
  billingName: '',
  billingPhone: '',
  billingEmail: '',
  billingAddress: '',
  notes: '',
  dates: [],
};
const venue = {
  streetAddress: '',
  city: '',
  state: 'NY',
  zipCode: '',
  w3w: '',
  type: '',
  division: '',
  mainPocName: '',
  mainPocPhone: '',
  notes: '',
  active: true,
  isRestricted: false,
  reportRecipients: [],
};

interface Kind {
  /** Sends the record, with `words` in the column that a colleague changes afterwards. */
  send(id: string, words: string): Promise<unknown>;
  /** The table that holds the record, and the column with the words. */
  at: [table: string, words: string];
  key?: string;
  makeId?: () => string;
  /** Other columns that the colleague changes. */
  handedOn?: object;
}
const local = (kind: Parameters<typeof newLocalId>[0]) => ({
  key: 'bubble_id',
  makeId: () => newLocalId(kind),
});

/** Records that forms create, under the id that the form gives. */
const records: Record<string, Kind> = {
  shift: {
    send: (id, notes) =>
      createShift(id, { eventId: EVENT, shiftType: 'EMT', providerId: HANA, notes, ...TIMES }),
    at: ['shifts', 'shift_notes'],
    ...local('shift'),
    handedOn: { provider: MAYA, status: 'Assigned' },
  },
  event: {
    send: (id, eventName) => createEvent(id, { eventName, ...TIMES }, [{ shiftType: 'EMT', ...TIMES }]),
    at: ['events', 'event_name'],
    ...local('event'),
  },
  tent: {
    send: (id, name) => createFacility(EVENT, name, { id }),
    at: ['medical_facilities', 'facility_name'],
    ...local('facility'),
  },
  venue: {
    send: (id, name) => createVenue(id, { ...venue, name }, null),
    at: ['venues', 'name'],
    ...local('venue'),
  },
  call: {
    send: (id, details) =>
      createIncident(
        {
          id,
          details,
          eventKey: EVENT,
          callType: 'heat',
          location: 'Gate',
          source: '',
          initials: 'AN',
          name: 'Ada',
        },
        [],
      ),
    at: ['cad_incidents', 'details'],
    handedOn: { status: 'Completed' },
  },
  unit: {
    send: (id, unitId) => createCadUnit({ id, unitId, unitType: 'ALS', assetType: '', eventKey: EVENT }),
    at: ['cad_units', 'unit_id_searchable'],
  },
  'location of calls': {
    send: (id, name) => createIncidentLocation({ id, name, lat: 1, lng: 2, eventKey: EVENT }),
    at: ['incident_locations', 'name'],
  },
  'note on a call': {
    send: (id, text) =>
      addIncidentNote({ id, text, incidentId: call, unitIdSearchable: 'CART', actorInitials: 'AN' }),
    at: ['cad_incident_logs', 'action'],
  },
  'note on a unit': {
    send: (id, body) =>
      appendUnitHistoryNote({
        id,
        body,
        unitId: unit,
        eventId: EVENT,
        actorId: ADA,
        actorInitials: 'AN',
      }),
    at: ['cad_unit_history_log', 'body'],
  },
  "line of the event's log": {
    send: (id, body) =>
      appendEventActivityLogEntry({
        id,
        body,
        eventId: EVENT,
        actorId: ADA,
        actorInitials: 'AN',
        actorName: 'Ada',
      }),
    at: ['cad_event_activity_log', 'body'],
  },
  "patient's chart": {
    send: (id, patientName) =>
      createFieldChart(
        { eventId: EVENT, incidentId: call, unitIdSearchable: 'CART', userId: ADA, patientName },
        { ...newFieldChartIds(), chart: id },
      ),
    at: ['charts', 'patient_record'],
  },
  errand: {
    send: (id, title) =>
      createOpsTask(
        {
          event_id: EVENT,
          task_type: 'restock',
          title,
          details: {},
          deadline: null,
          assigned_to: null,
          notes: null,
        },
        id,
      ),
    at: ['ops_tasks', 'title'],
    handedOn: { status: 'cancelled' },
  },
  'own task': {
    send: (id, title) => createTask({ title, notes: '', dueDate: null }, id),
    at: ['tasks', 'title'],
    handedOn: { status: 'done' },
  },
  training: {
    send: (id, trainingType) =>
      submitTraining({ trainingType, issuingState: 'NY', issueDate: '1/2/25', expirationDate: '1/2/30' }, id),
    at: ['trainings', 'type'],
    handedOn: { verified: true },
  },
  channel: {
    send: (id, name) => createChannel({ id, name, visibilityType: 'private' }),
    at: ['threads', 'name'],
  },
  "event's chat": {
    send: (id, name) => createEventChat({ id, name, eventId, chatMode: 'custom_ops' }),
    at: ['threads', 'name'],
  },
  "client's request": {
    send: (id, projectName) => createRequest({ ...project, projectName }, id, null),
    at: ['projects', 'project_name'],
  },
  'note on a project': {
    send: async (id, text) => addProjectNote((await first('projects')).id, text, id),
    at: ['project_notes', 'note_text'],
  },
  'note on an order': {
    send: (id, log) => insertAdminOrderLog('stripe_pi_demo_milo', log, id),
    at: ['order_logs', 'log'],
  },
  'report schedule': {
    send: (id, label) =>
      addSchedule(id, eventId, {
        label,
        period_start_at: TIMES.startDate,
        period_end_at: TIMES.endDate,
        enabled: true,
      }),
    at: ['event_progress_report_schedules', 'label'],
  },
  'support article': {
    send: (id, title) => createSupportItem({ section: 'faq', title, active: true }, id),
    at: ['support_items', 'title'],
  },
  campaign: {
    send: (id, title) =>
      createCampaign({ title, detailsAndRequirements: '', positions: [], state: 'NY' }, id),
    at: ['campaigns', 'title'],
    handedOn: { status: 'Closed' },
  },
  product: {
    send: (id, name) => createProduct(id, { name, price: 10, status: 'Active' } as never),
    at: ['products', 'name'],
  },
  post: {
    send: (id, caption) =>
      createFeedPost(
        {
          authorId: ada,
          caption,
          visibility: 'public',
          imageUrl: `/public/feed-images/${ada}/${id}.jpg`,
        },
        id,
      ),
    at: ['feed_posts', 'caption'],
  },
  comment: {
    send: async (id, text) => addComment(ada, (await first('feed_posts')) as FeedPost, text, id),
    at: ['feed_comments', 'text'],
  },
  'text message': {
    send: (idempotencyKey, message) =>
      sendSms({ to: '+12125550113', message, channelTag: 'ops', idempotencyKey }),
    at: ['communication_logs', 'body'],
    key: 'idempotency_key',
  },
};

test.each(Object.keys(records))(
  'sent again, a record stays as a colleague has left it, once: %s',
  async (name) => {
    const { send, at, key = 'id', makeId = randomUuid, handedOn } = records[name]!;
    const [table, words] = at;
    const id = makeId();
    const stored = async () => (await service.from(table).select().eq(key, id).throwOnError()).data;
    expect(await hasArrived(id)).toBe(false);
    await send(id, 'First words');
    // Only signed-in managers can change products.
    const colleague = table === 'products' ? await backend.signedIn('uma@sentrova.test') : service;
    await colleague
      .from(table)
      .update({ [words]: 'Theirs', ...handedOn })
      .eq(key, id)
      .throwOnError();
    const left = await stored();
    expect(left).toMatchObject([{ [words]: 'Theirs', ...handedOn }]);

    await send(id, 'Other words');
    expect(await stored()).toEqual(left);
    expect(await hasArrived(id)).toBe(true);
  },
);

const spoken = {
  guardianName: 'Joan',
  authorizeTreatment: true,
  authorizeTransport: true,
  providerSignatureDataUrl: 'data:image/png;base64,eA==',
};
const order = async () => (await fetchOrder('stripe_pi_demo_milo'))!;

/** Other things that are sent with an id or a key. Equipment must be handed out before it comes back. */
const acts: Record<string, (id: string) => Promise<unknown>> = {
  'equipment that is handed out': (requestId) =>
    saveTurnout(HANA as LegacyUserId, { radioNumber: '7' }, { requestId, eventId: EVENT }),
  'equipment that comes back': async (requestId) => {
    const { id } = (await providerTurnout(EVENT, HANA as LegacyUserId).load())!;
    await returnItems(id, ['radio_number'], { requestId });
  },
  'a shipment': async (id) => {
    const { bubbleId, items } = await order();
    const parcel = { method: 'USPS', tracking: '', cost: 0 };
    await shipItems({ order: bubbleId, items: [items[0]!.id], ...parcel }, id);
  },
  'a refund': async (key) => {
    const ordered = await order();
    await processStripeItemRefund(ordered, ordered.items[0]!.id, 100, key);
  },
  'an order that is cancelled': async (key) => cancelAdminOrder(await order(), key),
  'a report about the app': (key) =>
    submitReport({ type: 'feedback', area: '', fields: { feedbackText: 'Fine' }, meta: {} } as never, key),
  'a free time': (id) => createInterviewSlot({ startTime: TIMES.startDate, endTime: TIMES.endDate }, id),
  'an offer of free times': async (key) => {
    const lea = { first_name: 'Lea', last_name: 'Ode', email: 'lea@apply.test' };
    const { data } = await service.from('candidates').insert(lea).select('id').single().throwOnError();
    await requestInterview(data.id, [(await first('interview_slots')).id], key);
  },
  'a paper of a vehicle': async (id) => {
    const { id: vehicle_id } = await first('fleet_vehicles');
    const paper = {
      id,
      vehicle_id,
      title: 'Oil',
      category: 'service',
      document_path: `${vehicle_id}/${id}.jpg`,
    };
    await service.from('vehicle_maintenance_records').insert(paper).throwOnError();
  },
  'a signature': (id) =>
    addSignature(chart, { sigType: 'patient', refusedToSign: true, statement: 'No' }, id),
  "a guardian's answer": (newId) =>
    recordGuardianVerbalConsent({ ...spoken, chartId: chart, newId } as never),
  'a waiver': (id) => recordGuardianWaiver(chart, 'Unreachable', ada, id),
};

test.each(Object.keys(acts))('whoever got no answer can ask whether it has arrived: %s', async (name) => {
  const id = randomUuid();
  expect(await hasArrived(id)).toBe(false);
  await acts[name]!(id);
  expect(await hasArrived(id)).toBe(true);
});

test('copies of shifts are known by the id of their set, and don’t come back either', async () => {
  const id = newCopiesId();
  const { bubble_id } = (await first('shifts')) as unknown as { bubble_id: string };
  expect(await hasArrived(id)).toBe(false);
  expect(await duplicateShifts([bubble_id], { id })).toMatchObject({ success: true });
  expect(await hasArrived(id)).toBe(true);
  await service.from('shifts').delete().eq('bubble_id', id).throwOnError();
  const error = expect.stringContaining('somebody has since deleted it');
  expect(await duplicateShifts([bubble_id], { id })).toEqual({ success: false, error });
  expect(await hasArrived(id)).toBe(true);
});

test.each([
  'shift',
  'event',
  'tent',
  'report schedule',
  'own task',
  'support article',
  'channel',
  "client's request",
])(
  'what a colleague has deleted doesn’t come back, and whoever sends it again hears of it: %s',
  async (name) => {
    const { send, at, key = 'id', makeId = randomUuid } = records[name]!;
    const id = makeId();
    const stored = () => service.from(at[0]).select().eq(key, id).throwOnError();
    await send(id, 'First words');
    await service.from('shifts').delete().eq('event', id).throwOnError();
    await service.from(at[0]).delete().eq(key, id).throwOnError();
    expect(await hasArrived(id)).toBe(true);
    const again = await send(id, 'First words').catch((error: Error) => explainError(error, ''));
    expect(again).toMatch('somebody has since deleted it');
    expect((await stored()).data).toEqual([]);
  },
);

test('whoever deletes another kind of record under the same id keeps nobody from sending theirs', async () => {
  const id = randomUuid();
  await records['own task']!.send(id, 'Mine');
  await service.from('tasks').delete().eq('id', id).throwOnError();
  await records['support article']!.send(id, 'Theirs');
  const { data } = await service.from('support_items').select('id').eq('id', id).throwOnError();
  expect(data).toHaveLength(1);
});

test('it is told also to whoever may not read the record', async () => {
  await signIn('vera@sentrova.test');
  expect((await getDataClient().from('cad_incidents').select().eq('id', call).throwOnError()).data).toEqual(
    [],
  );
  expect(await hasArrived(call)).toBe(true);
  expect(await hasArrived('no id')).toBe(false);
});

test('strangers and who was deactivated aren’t told', async () => {
  const stranger = backend.client();
  await stranger.auth.signUp({ email: 'stranger@evil.test', password: 'let me in' });
  for (const client of [stranger, await backend.signedIn('nico@sentrova.test')]) {
    expect(await client.rpc('has_arrived', { id: call })).toMatchObject({
      data: null,
      error: { code: '42501' },
    });
  }
});
