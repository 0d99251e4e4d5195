/*
 * Lets two people chart the same patient from two browsers and checks what the database holds
 * afterwards. In the first test one phone is offline with its clock set back an hour, and its
 * changes have to merge with those made meanwhile on the other. In the second both save a
 * different value at the same moment, and exactly one of them gets a question. The helpers type
 * into the chart as a person would, while a service client prepares the chart and reads the
 * result.
 */
import type { Page } from '@playwright/test';

import type { TestBackend } from '../backend/testing';
import { chartIdOf } from '../src/testing/charts';

import { letGraceWork } from './atWork';
import { expect, test } from './journey';
import { answer, button, legacyIdOf, messageStoreLoaded, sendTogether, unlock } from './person';

const HOUR_MS = 3_600_000;
const PATIENT = 'Priya Raman';

/**
 * Clicks the last match in document order, since a plain click fails when several buttons share a
 * name.
 */
const press = (page: Page, name: string | RegExp) => button(page, name).last().click();

async function takePulse(page: Page, pulse: string): Promise<void> {
  await page.getByRole('tab', { name: 'Vitals' }).click();
  await button(page, 'Add vitals').click();
  await button(page, /^Heart Rate/).click();
  // The keypad is tapped digit by digit, so "131" becomes 1, 3, 1. Without exact, "1" would also
  // match every button whose name merely contains it, such as the row with 114/72.
  for (const digit of pulse) await page.getByRole('button', { name: digit, exact: true }).last().click();
  await press(page, 'Done');
  await press(page, 'Save Vitals');
}

/** Corrects one value of the vitals that the chart had from the start. */
async function correct(page: Page, value: RegExp, digits: string): Promise<void> {
  // The set is found by its blood pressure, which neither correction changes, so the row can still
  // be found after the other person has corrected it. Clear empties the field first; the digits
  // would otherwise join the old value.
  await press(page, /114\/72/);
  await button(page, value).click();
  await page.getByRole('button', { name: 'Clear', exact: true }).last().click();
  for (const digit of digits) await page.getByRole('button', { name: digit, exact: true }).last().click();
  await press(page, 'Done');
  await press(page, 'Update Vitals');
}

async function treat(page: Page, type: string): Promise<void> {
  await page.getByRole('tab', { name: 'Treatments' }).click();
  await button(page, 'Add treatment').click();
  await press(page, type);
  await press(page, 'Save Treatment');
}

/**
 * A locator is looked up anew at each use, so the same expression serves for the notice's
 * appearance and its disappearance.
 */
const notSent = (page: Page) => page.getByText(/^Saved on this phone/).filter({ visible: true });

/**
 * goto loads the app from scratch, which locks it; that is why unlock comes before the chart's
 * heading can be expected.
 */
async function openChart(page: Page, backend: TestBackend, chartId: string): Promise<void> {
  await page.goto(`${backend.url}/chart/${chartId}`);
  await unlock(page);
  await expect(page.getByRole('heading', { name: PATIENT }).first()).toBeVisible();
}

test('two chart one patient, one of them offline for an hour: the record has every value once, with its time and writer', async ({
  backend,
  openAppAs,
  openBeside,
  picture,
}) => {
  const service = backend.serviceClient();
  const chartId = await chartIdOf(backend, PATIENT);
  const [mayaId, graceId] = [
    await legacyIdOf(backend, 'maya@sentrova.test'),
    await legacyIdOf(backend, 'grace@sentrova.test'),
  ];
  // Both have to be on the care team before they open the chart. throwOnError turns a failed query
  // into a failed test at this spot, where the client would otherwise just return the error.
  await service
    .from('charts')
    .update({ patient_care_team: [mayaId, graceId] })
    .eq('id', chartId)
    .throwOnError();
  await letGraceWork(backend);
  const maya = await openAppAs('maya@sentrova.test');
  const grace = await openBeside('grace@sentrova.test', { viewport: { width: 820, height: 1180 } });
  // The clock has to be installed before openChart loads the page, so that the app starts with the
  // replaced clock and its time can be moved later.
  await maya.clock.install();
  // Started without await before the page loads, so that the loading can't be missed, and awaited
  // before the phone goes offline.
  const isLoaded = messageStoreLoaded(maya);
  await openChart(maya, backend, chartId);
  await isLoaded;
  await openChart(grace, backend, chartId);

  // An hour ago Maya went behind the stage, where there is no signal.
  await maya.getByRole('tab', { name: 'Vitals' }).click();
  // The row has to be on the screen before the network goes, because the correction below needs it
  // and it couldn't be fetched afterwards.
  await expect(button(maya, /114\/72/)).toBeVisible();
  await maya.context().setOffline(true);
  await maya.clock.setSystemTime(Date.now() - HOUR_MS);
  await takePulse(maya, '131');
  await expect(notSent(maya)).toHaveCount(1);
  await correct(maya, /^SpO₂/, '88');
  await treat(maya, 'Cold Pack');
  // Three changes are waiting by now, yet there is still one notice: it stands for all of them
  // together.
  await expect(notSent(maya)).toHaveCount(1);
  await picture('chart-not-sent');

  // Meanwhile Grace goes on charting.
  await takePulse(grace, '122');
  await expect(button(grace, /122/)).toBeVisible();
  // Corrects the same set as Maya did but another value: she changed SpO₂ to 88, Grace changes the
  // heart rate to 97. Both must survive.
  await correct(grace, /^Heart Rate/, '97');
  await treat(grace, 'Splint');
  await expect(button(grace, /Splint/)).toBeVisible();

  // The clock returns to the present before the network does. The pulse is thus sent now but has
  // to keep the time at which it was taken.
  await maya.clock.setSystemTime(Date.now());
  await maya.context().setOffline(false);
  // Maya's phone has locked meanwhile.
  await unlock(maya);
  // Zero notices means that everything has been sent. The longer timeout leaves room for the app
  // to notice the network and send its changes one after another.
  await expect(notSent(maya)).toHaveCount(0, { timeout: 60_000 });

  const { data: vitals } = await service
    .from('chart_vitals')
    .select('heart_rate, spo2, recorded_at, entered_by, changed_by')
    .eq('chart_id', chartId)
    .order('recorded_at')
    .throwOnError();
  const { data: people } = await service.from('users').select('first_name, auth_user_id').throwOnError();
  // Gives null both for an empty account and for one that isn't among the users.
  const nameOf = (account: string | null) =>
    (account && people.find(({ auth_user_id }) => auth_user_id === account)?.first_name) || null;
  // Rounds to the nearest ten minutes, so the duration of the test doesn't matter: 57 minutes give
  // 60, and 3 minutes give 0.
  const minutesAgo = (time: string) => Math.round((Date.now() - Date.parse(time)) / 60_000 / 10) * 10;
  // The corrected set has 97 and 88 in one row. Its last change is Maya's, since hers arrived
  // after Grace's although it was made on a clock an hour behind. Nobody is named as having
  // entered it, because it was there before the test.
  expect(
    vitals.map((set) => [set.heart_rate, set.spo2, nameOf(set.entered_by), nameOf(set.changed_by)]),
  ).toEqual(
    expect.arrayContaining([
      [131, null, 'Maya', null],
      [97, 88, null, 'Maya'],
      [122, null, 'Grace', null],
    ]),
  );
  // arrayContaining would also pass with duplicates, so the length rules them out: two sets taken
  // here and two that the chart had already.
  expect(vitals).toHaveLength(4);
  const pulse = (rate: number) => vitals.find(({ heart_rate }) => heart_rate === rate)!;
  expect([minutesAgo(pulse(131).recorded_at), minutesAgo(pulse(122).recorded_at)]).toEqual([60, 0]);

  const { data: chart } = await service
    .from('charts')
    .select('treatment_notes, chart_treatments (treatment_type, entered_by)')
    .eq('id', chartId)
    .single()
    .throwOnError();
  const given = chart.chart_treatments.map(({ treatment_type, entered_by }) => [
    treatment_type,
    nameOf(entered_by),
  ]);
  expect(given).toHaveLength(3);
  expect(given).toEqual(
    expect.arrayContaining([
      ['cold_pack', 'Maya'],
      ['splint', 'Grace'],
    ]),
  );
  // Splitting gives one piece more than the sentence has occurrences. Two pieces mean exactly
  // once; a missing sentence would give one and a repeated one three.
  for (const sentence of ['Cold pack applied at', 'Splint applied at']) {
    expect(chart.treatment_notes?.split(sentence)).toHaveLength(2);
  }

  // Both phones show the same vitals.
  for (const page of [maya, grace]) {
    // Both were last on the Treatments tab. Neither page is reloaded, so what appears here reached
    // the open chart by itself.
    await page.getByRole('tab', { name: 'Vitals' }).click();
    await expect(button(page, /131.*by Maya Torres/)).toBeVisible();
    await expect(button(page, /122.*by Grace Lin/)).toBeVisible();
    await expect(button(page, /114\/72.*97.*88.*corrected by/)).toBeVisible();
  }
  await picture('chart-of-two');
});

test('two correct the same patient in the same second: one of them is asked', async ({
  backend,
  openAppAs,
  openBeside,
}) => {
  const chartId = await chartIdOf(backend, PATIENT);
  const team = [
    await legacyIdOf(backend, 'maya@sentrova.test'),
    await legacyIdOf(backend, 'grace@sentrova.test'),
  ];
  const charts = backend.serviceClient().from('charts');
  // Empty allergies give both the same starting point and the button that the loop below presses.
  await charts.update({ patient_care_team: team, allergies: null }).eq('id', chartId).throwOnError();
  const both = [await openAppAs('maya@sentrova.test'), await openBeside('grace@sentrova.test')];
  for (const [index, page] of both.entries()) {
    await openChart(page, backend, chartId);
    await button(page, 'Allergies not documented. Add them').click();
    // The index picks the answer: Maya (0) chooses NKDA and Grace (1) Unknown, so the two saves
    // contradict each other.
    await page
      .getByRole('radio', { name: ['NKDA', 'Unknown'][index]!, exact: true })
      .last()
      .click();
  }
  // Set up before the first save is pressed, because the clicks come one after the other while the
  // requests should meet.
  await sendTogether(both, '**/rest/v1/charts?*');
  for (const page of both) await button(page, 'Save Changes').click();
  const question = (page: Page) => page.getByRole('alertdialog').filter({ hasText: 'Already changed' });
  // Who of the two is asked is left to chance, so the questions on both pages are added up. A sum
  // of 0 would mean a silent overwrite, and 2 that neither value was accepted.
  await expect
    .poll(async () => (await question(both[0]!).count()) + (await question(both[1]!).count()))
    .toBe(1);
  const asked = (await question(both[0]!).count()) === 1 ? 0 : 1;
  await answer(both[asked]!, 'Cancel');
  await expect(button(both[asked]!, 'Save Changes')).toBeVisible();
  const { data } = await charts.select('allergies').eq('id', chartId).single().throwOnError();
  // The order is the reverse of the one above, because the value of the person who wasn't asked is
  // stored. If Maya (0) was asked and cancelled, Grace's "Unknown" must stand.
  expect(data.allergies).toBe(['Unknown', 'NKDA'][asked]);
});
