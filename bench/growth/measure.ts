import { writeFileSync } from 'node:fs';

import { openSession } from '@/services/signIn/ownSession';
import { getDataClient } from '@/services/supabaseData';

import type { Examples } from './examples';
import * as screens from './screens';

const ROUNDS = 5;
const shown = JSON.parse(process.env.GROWN_EXAMPLES!) as Examples;
const PEOPLE = {
  provider: ['maya@sentrova.test', screens.ofProvider],
  medic: [shown.medic_email, screens.ofMedic],
  dispatcher: ['dario@sentrova.test', screens.ofDispatcher],
  scheduler: ['sofia@sentrova.test', screens.ofScheduler],
  manager: ['marcus@sentrova.test', screens.ofManager],
  client: ['vera@sentrova.test', screens.ofClient],
} as const;

let requests = 0;
const { fetch } = globalThis;
globalThis.fetch = (...request) => {
  requests++;
  return fetch(...request);
};

test.each(Object.entries(PEOPLE))('%s', async (name, [email, screensOf]) => {
  const { error } = await openSession({ email, password: 'night-shift' });
  if (error) throw error;
  const { data: person } = await getDataClient()
    .from('users')
    .select('userId:bubble_user_id, chatUserId:auth_user_id')
    .eq('email', email)
    .single()
    .throwOnError();
  const times: Record<string, number | string> = {};
  const only = new RegExp(process.env.ONLY ?? '');
  for (const [screen, asked] of Object.entries(await screensOf(person as screens.Person, shown))) {
    if (!only.test(screen)) continue;
    times[screen] = await medianTime(asked).catch((error: Error) => `failed: ${error.message}`);
  }
  writeFileSync(`${process.env.GROWN_RESULTS}/${name}.json`, JSON.stringify(times));
  expect(Object.entries(times).filter(([, time]) => typeof time === 'string')).toEqual([]);
});

/** The median time of the rounds in which the server was asked. Data that the phone remembers would take no time. */
async function medianTime(asked: screens.Screens[string]): Promise<number> {
  const load =
    typeof asked === 'function' ? asked : 'load' in asked ? asked.load : () => asked.loadPage(null);
  const times: number[] = [];
  for (let round = 0; round < ROUNDS; round++) {
    const requestsBefore = requests;
    const begun = performance.now();
    await load();
    if (requests > requestsBefore) times.push(performance.now() - begun);
  }
  return Math.round(times.sort((a, b) => a - b)[Math.floor(times.length / 2)] ?? 0);
}
