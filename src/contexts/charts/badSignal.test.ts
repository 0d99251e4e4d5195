/** @jest-environment ./src/testing/withBackend.ts */
import { randomUuid } from '@/lib/randomUuid';
import { formatTime24 } from '@/lib/time/time24';
import { backend } from '@/testing/backend';
import { GRACE, MAYA } from '@/testing/people';

import type { Step, UnsentEntry } from './unsentEntry';

const ACTS = 60;
const service = backend.serviceClient();
const realFetch = global.fetch;
const realTimeout = global.setTimeout;
const pause = (ms: number) => new Promise((done) => realTimeout(done, ms));

/** Gives random numbers from zero to one, always the same ones for the same seed. */
function randomFrom(seed: number) {
  return () => {
    seed = (seed + 0x6d2b79f5) | 0;
    let mixed = Math.imul(seed ^ (seed >>> 15), seed | 1);
    mixed ^= mixed + Math.imul(mixed ^ (mixed >>> 7), mixed | 61);
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 2 ** 32;
  };
}

/** Loads the app's modules anew, as if on a phone of its own. */
async function startApp() {
  let app!: Awaited<ReturnType<typeof load>>;
  const load = async () => ({
    storage: (await import('@react-native-async-storage/async-storage')).default,
    ...(await import('@/api/charts/reads')),
    ...(await import('@/services/alertQueue')),
    ...(await import('@/services/data/reads')),
    ...(await import('@/services/supabaseData')),
    ...(await import('@/testing/backend')),
    ...(await import('./chartColumn')),
    ...(await import('./entries')),
    ...(await import('./notes')),
    ...(await import('./shownRecord')),
    ...(await import('./unsentEntry')),
  });
  await jest.isolateModulesAsync(async () => void (app = await load()));
  return app;
}

/**
 * By a phone's access token, the random numbers that decide what gets lost: a quarter of its requests, and the answers to
 * another quarter.
 */
const losses = new Map<string, () => number>();

async function takePhone(email: string, chartId: string, random: () => number) {
  let app = await startApp();
  let leave = () => {};
  const told: string[] = [];
  const open = async () => {
    const account = await app.signIn(email);
    losses.set((await app.getOwnSession()).access_token, random);
    leave = app.entries.follow(account);
    const leaveNotes = app.notes.follow(account);
    const leaveEntries = leave;
    leave = () => [leaveEntries, leaveNotes].forEach((end) => end());
    return account;
  };
  const account = await open();
  const unsent = () => Object.values(app.entries.items.current()).flatMap((entry) => entry ?? []);
  const phone = {
    email,
    account,
    app: () => app,
    told,
    async look() {
      const { name, load } = app.chartRecord(chartId);
      await app.queries.fetchQuery({ queryKey: name, queryFn: load, retry: false }).catch(() => {});
    },
    shown() {
      const record = app.shownRecord(chartId);
      return app.withUnsent(record ?? { vitals: [], treatments: [] }, unsent());
    },
    hear: () => told.push(...app.waitingAlerts().map(({ message }) => message ?? '')),
    async restart() {
      phone.hear();
      leave();
      await pause(20);
      const kept = await app.storage.multiGet(await app.storage.getAllKeys());
      app = await startApp();
      await app.storage.multiSet(kept.flatMap(([key, text]) => (text ? [[key, text]] : [])));
      await open();
      await phone.look();
    },
    isDone: () => unsent().every(({ refusal }) => refusal) && app.notes.findUnsent().length === 0,
    sendAll: () =>
      Promise.all([
        ...unsent().map(({ id }) => app.entries.send(id)),
        ...app.notes.findUnsent().map((key) => app.notes.send(key)),
      ]),
    leave: () => leave(),
  };
  return phone;
}
type Phone = Awaited<ReturnType<typeof takePhone>>;

beforeAll(() => {
  jest.spyOn(console, 'warn').mockImplementation();
  // Timers run 50 times as fast here, since the test can't wait half a minute for another try.
  global.setTimeout = ((run: () => void, ms = 0, ...given: []) =>
    realTimeout(run, ms / 50, ...given)) as typeof setTimeout;
  global.fetch = async (input, init) => {
    const token = new Headers(init?.headers).get('authorization')?.replace('Bearer ', '');
    const isLossy = String(input).includes('/rest/v1/');
    const chance = (isLossy && losses.get(token ?? '')?.()) || 1;
    if (chance < 0.25) throw new TypeError('Network request failed');
    const answer = await realFetch(input, init);
    if (chance < 0.5) throw new TypeError('Network request failed');
    return answer;
  };
});
afterAll(() => {
  global.setTimeout = realTimeout;
  global.fetch = realFetch;
});

/** What somebody did to a value. */
interface Act {
  by: Phone;
  value: number | string;
}

/** The time of an act. Records are made at any second, and corrections of their time are to a whole minute. */
const timeOf = (act: number, second = 0) => new Date(Date.UTC(2026, 5, 6, 14, act, second)).toISOString();
const timeIn = (id: string) => `time of ${id}`;
/** A record's value and its time. */
const saidBy = (id: string, value: unknown, at: string): [string, string][] => [
  [id, String(value)],
  [timeIn(id), new Date(at).toISOString()],
];
const inWords = (value: Act['value']) => (/T.*Z$/.test(String(value)) ? formatTime24(String(value)) : value);

async function chart(seed: number) {
  const random = randomFrom(seed);
  const oneOf = <One>(many: readonly One[]) => many[Math.floor(random() * many.length)]!;
  const row = { patient_record: 'Kim Ode', patient_care_team: [MAYA, GRACE], triage_level: 'green' };
  const chartId = (await service.from('charts').insert(row).select('id').single().throwOnError()).data!.id;
  const phones = [
    await takePhone('maya@sentrova.test', chartId, randomFrom(seed + 1)),
    await takePhone('grace@sentrova.test', chartId, randomFrom(seed + 2)),
  ];
  const acts = new Map<string, Act[]>();
  const deleted = new Set<string>();
  const sentences: string[] = [];
  const levels = ['yellow', 'red', 'blue', 'purple'];
  const underWay: Promise<unknown>[] = [];
  const note = (id: string, by: Phone, value: Act['value']) =>
    acts.set(id, [...(acts.get(id) ?? []), { by, value }]);

  for (let count = 1; count <= ACTS; count++) {
    const phone = oneOf(phones);
    const app = phone.app();
    const { vitals, treatments } = phone.shown();
    const at = timeOf(count, 27);
    const send = (kind: UnsentEntry['kind'], id: string, step: Omit<Step, 'team'>) => {
      note(id, phone, count);
      const [, time] = Object.entries(step.fields).find(([name]) => name.endsWith('At')) ?? [];
      if (time) note(timeIn(id), phone, time as string);
      const steps = [{ ...step, team: [] }];
      const whole = { kind, id, steps, chartId, writer: phone.account } as UnsentEntry;
      underWay.push(app.sendEntry(whole).catch((error) => phone.told.push(String(error.message))));
    };
    const act = random();
    if (act < 0.2) {
      const fields = { recordedAt: at, heartRate: count };
      send('vitals', randomUuid(), { act: 'create', fields });
    } else if (act < 0.35) {
      const fields = {
        performedAt: at,
        treatmentType: 'medication',
        medName: 'Morphine',
        medDose: String(count),
      };
      send('treatment', randomUuid(), { act: 'create', fields });
    } else if (act < 0.7) {
      const was = oneOf([...vitals, ...treatments]);
      if (!was) continue;
      const isVital = 'heartRate' in was;
      const time = count % 2 > 0 && { [isVital ? 'recordedAt' : 'performedAt']: timeOf(count) };
      const fields = { ...(isVital ? { heartRate: count } : { medDose: String(count) }), ...time };
      send(isVital ? 'vitals' : 'treatment', was.id, { act: 'correct', fields, was });
    } else if (act < 0.77) {
      const own = oneOf([...vitals, ...treatments].filter(({ enteredBy }) => enteredBy === phone.account));
      if (!own) continue;
      app.removeEntry('heartRate' in own ? 'vitals' : 'treatment', chartId, own.id);
      deleted.add(own.id).add(timeIn(own.id));
    } else if (act < 0.87) {
      const sentence = `Act ${count}.`;
      sentences.push(sentence);
      const key = app.openNote(chartId, 'intake_notes', app.shownChart(chartId)?.intakeNotes ?? '');
      app.writeNote(key, `${app.notes.find(key)!.text} ${sentence}`.trim());
      app.closeNote(key);
    } else if (act < 0.92) {
      const level = levels.pop();
      if (!level) continue;
      note('triage', phone, level);
      const seen = app.shownChart(chartId)?.triageLevel ?? 'green';
      const write = app.chooseInColumn(chartId, 'triage_level', level, seen);
      underWay.push(write().catch(() => phone.told.push(`(yours: ${level})`)));
    } else await phone.look();
    if (count === ACTS / 2) for (const each of phones) await each.restart();
    await pause(random() * 30);
  }

  await Promise.all(underWay);
  for (let tries = 0; tries < 100 && !phones.every((phone) => phone.isDone()); tries++) {
    await Promise.all(phones.map((phone) => phone.sendAll()));
  }
  losses.clear();
  for (const phone of phones) {
    phone.hear();
    await phone.look();
  }
  return { chartId, phones, acts, deleted, sentences };
}

const SEEDS: number[] = process.env.SEED?.split(',').map(Number) ?? [1, 2, 3];

test.each(SEEDS)('half of all gets lost, and what two did last is in the chart (SEED=%i)', async (seed) => {
  const { chartId, phones, acts, deleted, sentences } = await chart(seed);
  expect(phones.map((phone) => phone.isDone())).toEqual([true, true]);
  const { data } = await service
    .from('charts')
    .select(
      `triage_level, intake_notes, chart_vitals (id, heart_rate, recorded_at),
        chart_treatments (id, med_dose, performed_at)`,
    )
    .eq('id', chartId)
    .single()
    .throwOnError();
  const held = new Map<string, string>([
    ['triage', data.triage_level],
    ...data.chart_vitals.flatMap((vital) => saidBy(vital.id, vital.heart_rate, vital.recorded_at)),
    ...data.chart_treatments.flatMap((dose) => saidBy(dose.id, dose.med_dose, dose.performed_at)),
  ]);

  const wrong: unknown[] = [];
  for (const [id, done] of acts) {
    const value = held.get(id);
    const last = done.at(-1)!;
    if (deleted.has(id) ? value === undefined : value === String(last.value)) continue;
    const isTold = last.by.told.some((message) => message.includes(`(yours: ${inWords(last.value)})`));
    const isColleagues = done.some((act) => act.by !== last.by && String(act.value) === value);
    if (deleted.has(id) || !isTold || (!isColleagues && id !== 'triage')) {
      wrong.push({
        id,
        value,
        done: done.map((act) => [act.by.email, act.value]),
        isDeleted: deleted.has(id),
        isTold,
      });
    }
  }
  expect(wrong).toEqual([]);
  const notes = sentences.map((sentence) => [sentence, data.intake_notes.split(sentence).length - 1]);
  expect(notes).toEqual(sentences.map((sentence) => [sentence, 1]));
  for (const phone of phones) {
    const { vitals, treatments } = phone.shown();
    const refused = Object.values(phone.app().entries.items.current()).map((entry) => entry?.id);
    const shown = [
      ...vitals.map((vital) => saidBy(vital.id, vital.heartRate, vital.recordedAt)),
      ...treatments.map((dose) => saidBy(dose.id, dose.medDose, dose.performedAt)),
    ].filter(([said]) => !refused.includes(said![0]));
    expect(new Map([['triage', phone.app().shownChart(chartId)!.triageLevel!], ...shown.flat()])).toEqual(
      held,
    );
    phone.leave();
  }
});
