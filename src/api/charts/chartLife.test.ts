/** @jest-environment ./src/testing/withBackend.ts */
import type { Database } from '@sentrova/api';

import { backend } from '@/testing/backend';

type Chart = Partial<Database['public']['Tables']['charts']['Row']>;

const service = backend.serviceClient();
/**
 * Filled by `beforeAll`, while `CASES` is built earlier, when the module loads. A case may
 * therefore read `people` inside `happens` and `is`, but not in `begins` or `expected`.
 */
const people: Record<
  string,
  { client: ReturnType<typeof backend.client>; legacyId: string; accountId: string }
> = {};
/**
 * Shared by the tests so that charts get different default names: Patient 1, Patient 2 and so on.
 */
let number = 0;

beforeAll(async () => {
  const events = ['fair', 'game'].map((bubble_id) => ({
    bubble_id,
    event_name: bubble_id,
    time_zone: 'America/Denver',
    end_date: new Date(Date.now() + 3_600_000).toISOString(),
  }));
  await service.from('events').insert(events).throwOnError();
  // Both tents stand at the event "fair", also the one named "game". So "game" means another event
  // in `reference_event`, but another tent of the same event in `receive`.
  const tents = events.map(({ bubble_id }) => ({ bubble_id, event: 'fair', facility_name: bubble_id }));
  await service.from('medical_facilities').insert(tents).throwOnError();
  // These users must exist beforehand, one per first name: `single` fails on none and on several.
  for (const name of ['Maya', 'Grace', 'Elena', 'Dario']) {
    const { data } = await service
      .from('users')
      .select('bubble_user_id, auth_user_id')
      .eq('first_name', name)
      .single()
      .throwOnError();
    people[name] = {
      client: await backend.signedIn(`${name.toLowerCase()}@sentrova.test`),
      legacyId: data.bubble_user_id,
      accountId: data.auth_user_id,
    };
  }
  // Elena and Dario get no shift here, and `takeIn` doesn't put them on the care team either.
  // Cases use them as people from outside it.
  const shifts = ['Maya', 'Grace'].map((name) => ({
    bubble_id: name,
    event: 'fair',
    status: 'Assigned',
    provider: people[name]!.legacyId,
  }));
  await service.from('shifts').insert(shifts).throwOnError();
});

const as = (name: string) => people[name]!.client;

/** Creates the chart of a patient whom Maya and Grace care for. */
async function takeIn(fields: Chart = {}): Promise<string> {
  // `fields` is spread last, so a case can replace a default, such as the name or the event.
  const { data } = await as('Maya')
    .from('charts')
    .insert({
      patient_record: `Patient ${++number}`,
      created_by: people.Maya!.legacyId,
      patient_care_team: [people.Maya!.legacyId, people.Grace!.legacyId],
      reference_event: 'fair',
      ...fields,
    })
    .select('id')
    .single()
    .throwOnError();
  return data.id;
}

/**
 * An update that matches no row raises no error, so a change that didn't reach the chart shows
 * only in what the test reads afterwards.
 */
const patch = (name: string, chartId: string, fields: Chart) =>
  as(name).from('charts').update(fields).eq('id', chartId).throwOnError();

async function give(chartId: string, fields: object = {}): Promise<string> {
  const morphine = {
    treatment_type: 'medication',
    med_name: 'Morphine',
    med_dose: '40',
    med_dose_unit: 'mg',
  };
  // 20:05 UTC is 14:05 in Denver in June, the time that the note below gives. `fields` comes last
  // and can replace the dose or the time.
  const { data } = await as('Maya')
    .from('chart_treatments')
    .insert({ chart_id: chartId, performed_at: '2026-06-06T20:05:00Z', ...morphine, ...fields })
    .select('id')
    .single()
    .throwOnError();
  // The note is a fixed text: it says 14:05 even if `fields` holds another time. A case that
  // passes one must look past this first sentence.
  const note = { p_chart_id: chartId, p_text: 'Morphine 40 mg at 14:05.', p_treatment_id: data.id };
  await as('Maya').rpc('append_treatment_note', note).throwOnError();
  return data.id;
}

/** The chart, with what its card, its log and its chat say. */
async function whatIsSo(chartId: string) {
  // Read with the service client, whoever acted before. The card may be missing, as after a
  // deletion, hence `maybeSingle`; a missing chart is an error.
  const [chart, card, log, chat] = await Promise.all([
    service.from('charts').select().eq('id', chartId).single().throwOnError(),
    service.from('chart_cards').select().eq('id', chartId).maybeSingle().throwOnError(),
    service
      .from('chart_completion_log')
      .select('action, subject')
      .eq('chart_id', chartId)
      .order('created_at')
      .throwOnError(),
    service
      .from('threads')
      .select('members:thread_members (person:chat_users (bubble_user_id))')
      .eq('chart_id', chartId)
      .throwOnError(),
  ]);
  // A log entry becomes "action: subject", or the action alone without a subject. The chat stays
  // JSON text, so a case can simply search it for a person's id.
  return {
    chat: JSON.stringify(chat.data),
    chart: chart.data as Chart,
    card: card.data as Record<string, unknown> | null,
    log: log.data.map(({ action, subject }) =>
      subject ? `${action}: ${subject.replace(people.Maya!.accountId, 'Maya')}` : action,
    ),
  };
}

const AHEAD = new Date(Date.now() + 3 * 3_600_000).toISOString();
/**
 * Spelled the way the database returns a time, because several cases compare it as text. The same
 * moment written with Z would not be equal.
 */
const EARLIER = '2026-06-06T20:00:00+00:00';
/**
 * Allows a minute either way for the time a test takes. A null or missing time parses to NaN, and
 * the comparison is then false.
 */
const isAboutNow = (time: unknown) => Math.abs(Date.parse(String(time)) - Date.now()) < 60_000;

interface Case {
  begins?: Chart;
  /**
   * Supabase queries are sent when they are awaited, so a case has to return its query or await
   * it.
   */
  happens: (chartId: string) => PromiseLike<unknown>;
  /**
   * Picks from the final state the values that are compared with `expected`.
   */
  is: (so: Awaited<ReturnType<typeof whatIsSo>>) => unknown;
  expected: unknown;
}

/**
 * 287 characters long: 32, and 15 times 17. The log is expected to hold it in full, both as the
 * new value and as the old one, so a log that shortens long values fails.
 */
const ALLERGIES = `Penicillin (anaphylaxis in 2019)${', and a long list'.repeat(15)}`;

/**
 * Has no `discharge_time`, so a discharge time that a card shows in these cases must come from
 * `disposition_at`, unless the case adds one.
 */
const RELEASED: Chart = { disposition: 'Treated & Released', disposition_at: EARLIER };

const CASES: Record<string, Case> = {
  'the crew that met a patient stays known, whoever takes them to hospital': {
    begins: { arrival_method: 'field_contact', transport_unit_id: 'CART 9' },
    happens: (id) => patch('Maya', id, { transport_unit_id: 'Medic 12' }),
    // No step writes `met_by_unit`. It has to be taken from the unit of a field contact on insert,
    // and then stay CART 9 when the transport unit becomes Medic 12.
    is: ({ chart }) => [chart.met_by_unit, chart.transport_unit_id],
    expected: ['CART 9', 'Medic 12'],
  },
  'a chart that moves to another event leaves its crew, and the log tells it': {
    begins: { arrival_method: 'field_contact', transport_unit_id: 'CART 9' },
    happens: (id) => patch('Maya', id, { reference_event: 'game' }),
    // The patch names just the event; clearing both units, moving the card and writing the log
    // entry must follow from it.
    is: ({ chart, card, log }) => [chart.met_by_unit, chart.transport_unit_id, card?.event_id, log],
    expected: [null, null, 'game', ['moved: from fair to game']],
  },
  'a crew that gets another call sign doesn’t become an ambulance by that': {
    begins: {
      arrival_method: 'field_contact',
      transport_unit_id: 'CART 9',
      disposition: 'Treated & Released',
    },
    // Here the new call sign is written to `met_by_unit`, and the transport unit follows because
    // both were CART 9. The empty log shows that this doesn't count as a changed disposition,
    // although the chart has one.
    happens: (id) => service.from('charts').update({ met_by_unit: 'CART 10' }).eq('id', id).throwOnError(),
    is: ({ chart, log }) => [chart.met_by_unit, chart.transport_unit_id, log],
    expected: ['CART 10', 'CART 10', []],
  },
  'nobody has died in the future': {
    happens: (id) =>
      patch('Maya', id, { disposition: 'Patient Deceased', disposition_at: AHEAD, discharge_time: AHEAD }),
    // Both times were sent three hours ahead and must have been pulled back to the present, in the
    // chart as well as on the card.
    is: ({ chart, card }) => [chart.disposition_at, card?.discharge_time].map(isAboutNow),
    expected: [true, true],
  },
  'a discharge may be planned': {
    happens: (id) =>
      patch('Maya', id, { disposition: 'Treated & Released', disposition_at: AHEAD, discharge_time: AHEAD }),
    // Compared as numbers, since the database and `toISOString` spell the same moment differently.
    // Unlike a death, a release three hours ahead keeps its time.
    is: ({ card }) => Date.parse(String(card?.discharge_time)),
    expected: Date.parse(AHEAD),
  },
  'a phone’s clock that is ahead plans no discharge': {
    happens: (id) => {
      // Keeps the date, hour and minute of four minutes from now and sets the seconds to 59.5. At
      // 12:00:30 this gives 12:04:59.5, so the time is roughly four to five minutes ahead: too far
      // for `isAboutNow` unless it is corrected, but far less than the planned three hours.
      const ahead = `${new Date(Date.now() + 240_000).toISOString().slice(0, 17)}59.5Z`;
      return patch('Maya', id, {
        disposition: 'Treated & Released',
        disposition_at: ahead,
        discharge_time: ahead,
      });
    },
    is: ({ chart, card }) => [isAboutNow(chart.disposition_at), isAboutNow(card!.discharge_time)],
    expected: [true, true],
  },
  'the time of a transport doesn’t replace when a patient was released': {
    begins: { disposition: 'Treated & Released', disposition_at: EARLIER, discharge_time: EARLIER },
    // The disposition stays the same, so the newer `disposition_at` that comes along with the
    // transport level must be ignored.
    happens: (id) => patch('Maya', id, { transport_level: 'als', disposition_at: new Date().toISOString() }),
    is: ({ chart }) => [chart.disposition_at, chart.transport_level],
    expected: [EARLIER, 'als'],
  },
  'a time that is cleared is none': {
    begins: { disposition_at: EARLIER, discharge_time: EARLIER },
    // An explicit null does get through, unlike the later time in the case before, and it empties
    // the card's discharge time too.
    happens: (id) => patch('Maya', id, { disposition_at: null, discharge_time: null }),
    is: ({ chart, card }) => [chart.disposition_at, card?.discharge_time],
    expected: [null, null],
  },
  'whoever waits for an ambulance after their release is in care': {
    begins: { ...RELEASED, discharge_time: EARLIER },
    happens: (id) => patch('Maya', id, { pending_transport: true }),
    // The chart keeps its disposition; it is the card that shows no discharge while the transport
    // is pending.
    is: ({ chart, card }) => [chart.disposition, card?.discharge_time],
    expected: ['Treated & Released', null],
  },
  'whoever no longer waits for an ambulance has left when they were released': {
    begins: { ...RELEASED, pending_transport: true },
    happens: (id) => patch('Maya', id, { pending_transport: false }),
    // `discharge_time` was not given, so the card has to fall back on `disposition_at`.
    is: ({ card }) => card?.discharge_time,
    expected: EARLIER,
  },
  'nobody waits for an ambulance once their chart is completed': {
    begins: { ...RELEASED, pending_transport: true },
    // Completing the chart must end the wait by itself: the patch doesn't mention
    // `pending_transport`, yet the card shows false and the time of release.
    happens: (id) => patch('Maya', id, { chart_status: 'completed' }),
    is: ({ card }) => [card?.pending_transport, card?.discharge_time],
    expected: [false, EARLIER],
  },
  'a completed chart is closed everywhere, with who closed it': {
    begins: { disposition: 'Treated & Released' },
    happens: (id) => patch('Grace', id, { chart_status: 'completed' }),
    is: ({ chart, card, log }) => [isAboutNow(chart.chart_completed_at), card?.chart_status, log],
    expected: [true, 'completed', ['completed']],
  },
  'whoever opens a chart again is on its care team, and the log keeps what it said': {
    begins: { ...RELEASED, drug_names: ['MDMA'], treatment_notes: 'Sutured. '.repeat(1000) },
    // The chart must be completed first, or there is nothing to reopen. Elena reopens it because
    // she isn't on the care team yet, so finding her there proves that reopening added her.
    happens: async (id) => {
      await patch('Maya', id, { chart_status: 'completed' });
      await patch('Elena', id, { chart_status: 'in_progress' });
    },
    // Reopening clears who completed the chart, so the log entry must carry the former state,
    // including all 9000 characters of the notes. In the pattern, `[^]*` also runs across line
    // breaks, which a dot would not.
    is: ({ chart, card, log }) => [
      chart.chart_completed_by,
      (card?.care_team as string[]).includes(people.Elena!.legacyId),
      log,
    ],
    expected: [
      null,
      true,
      [
        'completed',
        expect.stringMatching(
          /^reopened: [^]*(Sutured\. ){1000}\ndrug_names: \["MDMA"\]\n[^]*chart_status: completed/,
        ),
      ],
    ],
  },
  'when somebody comes back or leaves anew, the log keeps what the chart said of the last time': {
    begins: {
      disposition: 'Patient Eloped',
      disposition_at: EARLIER,
      disposition_parties_notified: ['security'],
    },
    // Of these four updates two leave an entry: clearing the first elopement, and the first
    // "Refused Care". Setting a disposition where there was none logs nothing, and neither does
    // sending the same one again. Each entry holds the state before the change, hence "security"
    // and then "family".
    happens: async (id) => {
      await patch('Maya', id, { disposition: null, disposition_at: null });
      await patch('Maya', id, { disposition: 'Patient Eloped', disposition_parties_notified: ['family'] });
      for (let sent = 0; sent < 2; sent++) await patch('Grace', id, { disposition: 'Refused Care' });
    },
    is: ({ log }) => log,
    expected: [
      expect.stringMatching(/^disposition_changed: [^]*\ndisposition_parties_notified: \["security"\]/),
      expect.stringMatching(/^disposition_changed: [^]*\ndisposition_parties_notified: \["family"\]/),
    ],
  },
  'when the hospital is corrected after a transport, the log keeps the first one': {
    begins: { disposition: 'Transported to Hospital', offsite_transport_destination: 'St. Mary' },
    // The disposition itself stays the same, but a new destination counts as a change of it. The
    // second, identical update must not add an entry that would name Mercy General as the old
    // hospital.
    happens: async (id) => {
      const corrected = { offsite_transport_destination: 'Mercy General' };
      for (let sent = 0; sent < 2; sent++) await patch('Grace', id, corrected);
    },
    is: ({ log }) => log,
    expected: [expect.stringMatching(/^disposition_changed: [^]*offsite_transport_destination: St\. Mary\n/)],
  },
  'a full set of vitals that is deleted stays in the log': {
    happens: async (id) => {
      // Twelve values with some long texts make a long entry. The log lists them by name, so the
      // temperature comes last, and the pattern looks for the end of the line: an entry that was
      // cut off fails.
      const vitals = {
        systolic_bp: 120,
        diastolic_bp: 80,
        heart_rate: 88,
        hr_rhythm: 'Irregularly irregular',
        hr_quality: 'Bounding',
        resp_rate: 16,
        resp_quality: 'Wheezing on both sides',
        resp_effort: 'Labored, uses accessory muscles',
        spo2: 91,
        blood_glucose: 110,
        temperature: 98.6,
        etco2: 38,
      };
      const sets = as('Maya').from('chart_vitals');
      await sets.insert({ chart_id: id, recorded_at: EARLIER, ...vitals }).throwOnError();
      // Maya deletes what she entered herself; another person's attempt would be refused.
      await sets.delete().eq('chart_id', id).throwOnError();
    },
    is: ({ log }) => log,
    expected: [expect.stringMatching(/^vitals_removed: .*, spo2 91, systolic_bp 120, temperature 98\.6$/)],
  },
  'whoever joins the care team is in its conversation': {
    happens: async (id) => {
      const message = {
        p_chart_id: id,
        p_member_ids: [],
        p_sender_id: null,
        p_text: 'Hi',
        p_thread_name: 'Team',
      };
      // The conversation has to exist before Elena joins, since the case is about adding her to
      // one that is already there.
      await as('Maya').rpc('create_chart_thread_with_first_message', message).throwOnError();
      const joins = { p_chart_id: id, p_bubble_user_id: people.Elena!.legacyId };
      await as('Elena').rpc('join_care_team', joins).throwOnError();
    },
    is: ({ chat, log }) => [chat.includes(people.Elena!.legacyId), log],
    expected: [true, [expect.stringMatching(/^joined/)]],
  },
  'a deleted chart is on no list': {
    happens: async (id) => {
      await as('Maya').rpc('ask_for_chart_deletion', { p_chart_id: id }).throwOnError();
      // The patch sets just the status. Marking the chart as deleted and removing its card must
      // follow from the approval.
      await patch('Elena', id, { deletion_status: 'approved' });
    },
    is: ({ chart, card, log }) => [chart.is_deleted, card, log],
    expected: [true, null, ['deletion_requested', 'deletion_approved']],
  },
  'a colleague’s dose is corrected under one’s own name, and the notes tell both': {
    happens: async (id) => {
      const treatment = await give(id);
      await as('Grace').from('chart_treatments').update({ med_dose: '4' }).eq('id', treatment).throwOnError();
    },
    // The moment of the correction varies from run to run, so it is masked. The time of the dose,
    // 14:05, is fixed and stays in the comparison.
    is: ({ chart, log }) => [
      chart.treatment_notes?.replace(/at \d\d:\d\d on \w{3} \d\d? by/, 'at TIME on DAY by'),
      log,
    ],
    expected: [
      'Morphine 40 mg at 14:05.\n' +
        'Correction at TIME on DAY by Grace Lin: Morphine 4 mg at 14:05 (not Morphine 40 mg at 14:05).',
      ['treatments_changed: med_dose 40 → 4'],
    ],
  },
  'what is known of a patient changes with the old and the new in the log, fact by fact': {
    begins: {
      patient_record: 'Kim Ode',
      patient_age: '40',
      decisional_capacity_bool: false,
      chief_complaint: 'Cut',
    },
    happens: async (id) => {
      const facts = { patient_record: 'Kim Odell', allergies: ALLERGIES, decisional_capacity_bool: true };
      // The second round repeats the same values and must log nothing.
      for (let sent = 0; sent < 2; sent++) await patch('Grace', id, facts);
      // Age 40 and the missing date of birth are what the chart already has, so the triage level
      // is the one change here. No step set it before: green is what a new chart starts with.
      await patch('Grace', id, { patient_age: '40', patient_dob: null, triage_level: 'red' });
      // An empty text is logged as "not documented", just like null. For the alert, false differs
      // from null and counts as a change.
      await patch('Grace', id, { allergies: '', is_alert: false, chief_complaint: 'Overdose' });
    },
    // Sorted so that the result doesn't depend on the order in which one update logs its facts.
    // Seven entries remain: three from the first update, one from the triage level and three from
    // the last.
    is: ({ log }) => log.sort(),
    expected: [
      'alert_changed: not documented → false',
      `allergies_changed: ${ALLERGIES} → not documented`,
      `allergies_changed: not documented → ${ALLERGIES}`,
      'capacity_changed: false → true',
      'complaint_changed: Cut → Overdose',
      'name_changed: Kim Ode → Kim Odell',
      'triage_changed: green → red',
    ],
  },
  'a correction tells which of two hours is meant when the clocks go back': {
    happens: async (id) => {
      // Denver's clocks go back on this day. 07:30 UTC is 01:30 MDT and 08:30 UTC is 01:30 MST, so
      // without the zone the correction would name the same time twice.
      const treatment = await give(id, { performed_at: '2025-11-02T07:30:00Z' });
      const later = { performed_at: '2025-11-02T08:30:00Z' };
      await as('Maya').from('chart_treatments').update(later).eq('id', treatment).throwOnError();
    },
    // Takes what follows the author's name, which skips the fixed first note and the varying time
    // of the correction. Without a correction this is undefined and the case fails.
    is: ({ chart }) => chart.treatment_notes?.split('Torres: ')[1],
    expected: 'Morphine 40 mg at 01:30 MST (not Morphine 40 mg at 01:30 MDT).',
  },
  'a dose that is taken back leaves the lists, and the notes say so': {
    begins: { patient_age: '15' },
    happens: async (id) => {
      // The inner `give` is awaited while the query is being built, so the dose exists before the
      // deletion is sent.
      await as('Maya')
        .from('chart_treatments')
        .delete()
        .eq('id', await give(id, { performed_at: new Date().toISOString() }))
        .throwOnError();
    },
    // The dose was given just now, so its time varies too and is matched by its shape, such as
    // 14:05. Of the log, just the part before the colon is compared.
    is: ({ chart, card, log }) => [
      card?.trigger_treatments,
      /\nCorrection at [\d:]{5} by Maya Torres: Morphine 40 mg at [\d:]{5} was entered by mistake\.$/.test(
        chart.treatment_notes!,
      ),
      log.map((line) => line.split(':')[0]),
    ],
    expected: [[], true, ['treatments_removed']],
  },
  'a protocol that has ended is part of the notes, once': {
    happens: async (id) => {
      const { data } = await as('Maya')
        .from('protocol_sessions')
        .insert({ chart_id: id, protocol_type: 'cardiac_arrest' })
        .select('id')
        .single()
        .throwOnError();
      const end = { ended_at: new Date().toISOString(), auto_narrative: 'CPR initiated.' };
      // A client may send the end twice. The notes must equal the narrative exactly, so a second
      // copy would fail.
      for (let sent = 0; sent < 2; sent++) {
        await as('Maya').from('protocol_sessions').update(end).eq('id', data.id).throwOnError();
      }
    },
    is: ({ chart }) => chart.treatment_notes,
    expected: 'CPR initiated.',
  },
  'an answer of the guardian isn’t hidden by a request that was taken back': {
    begins: { patient_age: '15', chief_complaint: 'Vomiting', disposition: 'Treated & Released' },
    happens: async (id) => {
      const requests = as('Maya').from('guardian_authorizations');
      // Inserts a new pending request and returns its id, so the two updates below act on two
      // different requests.
      const ask = async () =>
        (await requests.insert({ chart_id: id, status: 'pending' }).select('id').single().throwOnError()).data
          .id;
      const consent = {
        status: 'completed',
        completion_method: 'verbal',
        guardian_name: 'Joan',
        authorize_treatment: true,
        authorize_transport: true,
        signature_data: 'data:,x',
      };
      await requests
        .update(consent)
        .eq('id', await ask())
        .throwOnError();
      // This request is the newer one. If the card simply showed the latest, it would say
      // "withdrawn" and lose the consent given before.
      await requests
        .update({ status: 'withdrawn' })
        .eq('id', await ask())
        .throwOnError();
      await patch('Maya', id, { chart_status: 'completed' });
    },
    is: ({ card }) => card,
    expected: expect.objectContaining({
      chart_status: 'completed',
      guardian: expect.objectContaining({ status: 'completed', treatment: true }) as unknown,
    }),
  },
};

// The key of a case is the title of its test. Each case works on a new chart, so cases don't see
// each other's changes; without `begins`, `takeIn` uses its defaults.
test.each(Object.entries(CASES))('%s', async (_, { begins, happens, is, expected }) => {
  const chartId = await takeIn(begins);
  await happens(chartId);
  expect(is(await whatIsSo(chartId))).toEqual(expected);
});

const receive = (name: string, p_chart_ref: string, p_facility_name: string) =>
  as(name).rpc('receive_patient', { p_chart_ref, p_mrn: '', p_facility_name }).throwOnError();
/**
 * Unlike `patch`, this fails if no row was changed, because `single` demands exactly one.
 */
const rename = (unit_id_searchable: string) =>
  as('Dario')
    .from('cad_units')
    .update({ unit_id_searchable })
    .eq('bubble_id', 'cart')
    .select('id')
    .single()
    .throwOnError();

// `isKept` tells whether the event withdraws the request for deletion. Work on the chart by Grace
// or Maya does; a new member of the care team or a renamed crew doesn't.
test.each<[string, (chartId: string) => PromiseLike<unknown>, isKept: boolean, begins?: Chart]>([
  [
    'Grace asks the guardian',
    (id) => as('Grace').from('guardian_authorizations').insert({ chart_id: id }).throwOnError(),
    true,
  ],
  [
    'Grace takes a signature',
    (id) => as('Grace').from('chart_signatures').insert({ chart_id: id, sig_type: 'patient' }).throwOnError(),
    true,
  ],
  ['Grace completes it', (id) => patch('Grace', id, { chart_status: 'completed' }), true],
  ['Grace’s tent takes the patient over', (id) => receive('Grace', id, 'game'), true],
  ['Maya takes them over herself', (id) => receive('Maya', id, 'game'), true],
  [
    'they only come to Maya’s tent now',
    (id) => receive('Maya', id, 'fair'),
    true,
    { treatment_facility: null },
  ],
  [
    'Elena joins the care team',
    (id) =>
      as('Elena')
        .rpc('join_care_team', { p_chart_id: id, p_bubble_user_id: people.Elena!.legacyId })
        .throwOnError(),
    false,
  ],
  ['their crew gets another call sign', () => rename('CART 2'), false],
])('Maya has asked to delete a chart, and %s', async (_, happens, isKept, begins = {}) => {
  const chartId = await takeIn({
    treatment_facility: 'fair',
    disposition: 'Treated & Released',
    arrival_method: 'field_contact',
    transport_unit_id: 'CART 1',
    ...begins,
  });
  // Puts the unit back to CART 1 before each row, as the last one renames it. The upsert on
  // `bubble_id` lets this run again and again, and the call sign matches the chart's unit.
  await service
    .from('cad_units')
    .upsert(
      { bubble_id: 'cart', event_id: 'fair', unit_id_searchable: 'CART 1' },
      { onConflict: 'bubble_id' },
    )
    .throwOnError();
  await as('Maya').rpc('ask_for_chart_deletion', { p_chart_id: chartId }).throwOnError();
  await happens(chartId);
  const { chart, log } = await whatIsSo(chartId);
  const { data: notices } = await as('Maya')
    .from('app_notifications')
    .select('title, body')
    .eq('data->>chartId', chartId)
    .throwOnError();
  // A withdrawn request leaves three traces: no deletion status, a log entry, and one notice to
  // Maya that names the chart by its slug. Otherwise the request stays pending and she hears
  // nothing.
  expect([chart.deletion_status, log.includes('deletion_withdrawn'), notices]).toEqual(
    isKept
      ? [null, true, [{ title: 'Chart not deleted', body: expect.stringContaining(chart.slug!) as string }]]
      : ['pending', false, []],
  );
});

test('only who entered something can delete it, and a change names who made it', async () => {
  const chartId = await takeIn();
  const { data: set } = await as('Maya')
    .from('chart_vitals')
    .insert({ chart_id: chartId, recorded_at: EARLIER, spo2: 98 })
    .select('id, entered_by, changed_by')
    .single()
    .throwOnError();
  // Doesn't throw, so that the refusal can be read from `error`. Grace's attempt comes first and
  // must leave the vitals in place for the steps after it.
  const remove = (name: string) => as(name).from('chart_vitals').delete().eq('id', set.id);
  expect((await remove('Grace')).error?.message).toMatch('Only the person who entered this can delete it');
  // Writing the same value again is no change.
  const change = async (name: string, spo2: number) =>
    (
      await as(name)
        .from('chart_vitals')
        .update({ spo2 })
        .eq('id', set.id)
        .select('entered_by, changed_by')
        .single()
        .throwOnError()
    ).data;
  expect(await change('Grace', 98)).toEqual({ entered_by: set.entered_by, changed_by: null });
  const { data: grace } = await as('Grace').auth.getUser();
  // A real change, 98 to 88, records Grace in `changed_by` but leaves `entered_by` alone. That is
  // why Maya may still delete the set afterwards.
  expect(await change('Grace', 88)).toEqual({ entered_by: set.entered_by, changed_by: grace.user?.id });
  expect((await remove('Maya')).error).toBeNull();
});

test('a request for a transfer ends once the patient has come to the other tent, or leaves', async () => {
  const asked = { transfer_requested: true, treatment_facility: 'small' };
  const isAsked = async (chartId: string) =>
    (await service.from('charts').select('transfer_requested').eq('id', chartId).single()).data!
      .transfer_requested;
  const [moved, left] = [await takeIn(asked), await takeIn(asked)];
  // An unrelated change comes first, to show that it is the new tent, and not just any update,
  // that ends the request.
  await patch('Grace', moved, { allergies: 'Latex' });
  expect(await isAsked(moved)).toBe(true);
  await patch('Grace', moved, { treatment_facility: 'large' });
  await patch('Grace', left, { disposition: 'Treated & Released' });
  expect([await isAsked(moved), await isAsked(left)]).toEqual([false, false]);

  // This patient has no tent yet, so being received at one is the arrival that ends the request.
  const fromTheField = await takeIn({ transfer_requested: true });
  await receive('Grace', fromTheField, 'game');
  expect(await isAsked(fromTheField)).toBe(false);
  // The tent can't do enough for the patient. A second colleague who joins there doesn't end the request for a transfer.
  await patch('Grace', fromTheField, { transfer_requested: true });
  // Elena receives the patient at the tent where they already are. The tent doesn't change, so the
  // new request must stay.
  await receive('Elena', fromTheField, 'game');
  expect(await isAsked(fromTheField)).toBe(true);
});
