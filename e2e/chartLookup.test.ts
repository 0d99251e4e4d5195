import { expect, test } from './journey';
import { button, legacyIdOf, shown } from './person';

test('an auditor finds yesterday’s patient by name, and nobody else does', async ({
  backend,
  openAppAs,
  picture,
}) => {
  const yesterday = new Date(Date.now() - 24 * 60 * 60 * 1000).toISOString();
  const grace = await legacyIdOf(backend, 'grace@sentrova.test');
  await backend
    .serviceClient()
    .from('charts')
    .insert({
      patient_record: 'Tobias Quinn',
      search_name: 'tobias quinn',
      patient_age: '41',
      patient_sex: 'Male',
      chief_complaint: 'Dizziness',
      intake_time: yesterday,
      discharge_time: yesterday,
      chart_status: 'completed',
      patient_care_team: [grace],
      created_by: grace,
    })
    .throwOnError();

  const page = await openAppAs('owen@sentrova.test');
  await button(page, 'Resources').click();
  await button(page, /^Chart Lookup/).click();
  await expect(button(page, 'Search')).toBeDisabled();
  await picture('chart-lookup');
  await page.getByRole('textbox', { name: 'Patient Name' }).fill(' quinn ');
  await button(page, 'Search').click();
  // The second chart is that of Walter Quinn, from 2018.
  await expect(shown(page, '2 charts found')).toBeVisible();
  await picture('chart-lookup-results');
  await button(page, /^Walter Quinn/).click();
  await expect(shown(page, 'SV3 · Walter Quinn')).toBeVisible();
  await picture('chart-of-the-archive');
  await page.getByRole('button', { name: 'Back' }).filter({ visible: true }).last().click();
  await button(page, /^Tobias Quinn/).click();
  await expect(page.getByRole('tab', { name: 'Vitals' })).toBeVisible();
  await expect(shown(page, 'Tobias Quinn')).toBeVisible();

  const maya = await backend.signedIn('maya@sentrova.test');
  for (const [table, name] of [
    ['charts', 'search_name'],
    ['chart_cards', 'search_name'],
    ['sv3_charts', 'patient_name'],
  ] as const) {
    const { data } = await maya.from(table).select(name).ilike(name, '%quinn%').throwOnError();
    expect(data, table).toEqual([]);
  }
});

test('Maya isn’t offered the lookup', async ({ openAppAs }) => {
  const page = await openAppAs('maya@sentrova.test');
  await button(page, 'Resources').click();
  await expect(button(page, /^Add a Missed Chart/)).toBeVisible();
  await expect(button(page, /^Chart Lookup/)).toBeHidden();
});
