import type { Page } from '@playwright/test';

import { expect, test } from './journey';
import { answer, button, drawSignature, shown, unlock } from './person';

async function readOn(page: Page) {
  for (const step of ['Give It', 'Stay With Them', 'Full Document', 'Attestation & Signature']) {
    await button(page, 'Next').click();
    await expect(shown(page, step)).toBeVisible();
  }
}

test('Maya signs a document, a supervisor signs after her, and a new version comes back to her', async ({
  backend,
  openAppAs,
  picture,
}) => {
  const maya = await openAppAs('maya@sentrova.test');
  await button(maya, 'Resources').click();
  await button(maya, /^In-Service Training Docs/).click();
  await expect(button(maya, /^Heat Illness/)).toBeVisible();
  await picture('inservices');
  await button(maya, /^Epinephrine for Anaphylaxis/).click();
  await expect(shown(maya, 'Recognize It')).toBeVisible();
  await picture('inservice-document');
  await readOn(maya);
  await maya.getByRole('checkbox', { name: /^I attest .*Epinephrine for Anaphylaxis/ }).click();
  await expect(maya.getByRole('radio', { name: 'EMT' })).toBeChecked();
  await button(maya, /tap to sign$/).click();
  // The pad is as large as it gets in the first window, so that it only moves in the second.
  for (const width of [900, 2000]) {
    await maya.setViewportSize({ width, height: 800 });
    await maya.waitForTimeout(400);
  }
  await drawSignature(maya);
  await maya.setViewportSize({ width: 390, height: 844 });
  await expect(button(maya, /sign again$/)).toBeVisible();
  await picture('inservice-signature');

  await maya.reload();
  await unlock(maya);
  await button(maya, 'Resources').click();
  await button(maya, /^In-Service Training Docs/).click();
  await button(maya, /^Epinephrine for Anaphylaxis/).click();
  await readOn(maya);
  await expect(button(maya, /sign again$/)).toBeVisible();
  await button(maya, 'Submit Completion').click();
  await answer(maya, 'OK');

  await expect(button(maya, /^Epinephrine for Anaphylaxis/)).toContainText('Provider Signed');
  await button(maya, /^Epinephrine for Anaphylaxis/).click();
  await button(maya, 'Request Supervisor Signoff').click();
  await answer(maya, 'OK');
  await expect(shown(maya, 'Awaiting Supervisor Signoff')).toBeVisible();
  const service = backend.serviceClient();
  await service
    .from('reference_inservice_supervisor_signoffs')
    .update({ status: 'signed', supervisor_name: 'Marcus Hale', signed_at: new Date().toISOString() })
    .eq('status', 'requested')
    .throwOnError();
  await service
    .from('reference_inservices')
    .update({ version: '3' })
    .eq('slug', 'epinephrine')
    .throwOnError();

  await maya.reload();
  await unlock(maya);
  await button(maya, 'Resources').click();
  await button(maya, /^In-Service Training Docs/).click();
  await expect(button(maya, /^Epinephrine for Anaphylaxis/)).toHaveCount(2);
  await button(maya, /^Epinephrine for Anaphylaxis.*Complete/).click();
  await expect(shown(maya, 'Marcus Hale')).toBeVisible();
  await picture('inservice-record');
  await service
    .from('reference_inservices')
    .update({ version: '2' })
    .eq('slug', 'epinephrine')
    .throwOnError();
  await service
    .from('reference_inservice_completions')
    .delete()
    .eq('provider_name', 'Maya Torres')
    .throwOnError();
});

test('Ada sees what Marcus changes, once, and looks after the office’s teams', async ({
  backend,
  openAppAs,
  picture,
}) => {
  const ada = await openAppAs('ada@sentrova.test');
  await button(ada, 'Resources').click();
  await button(ada, /^System Monitoring/).click();
  await expect(ada.getByText(/ of \d+ events/)).toBeVisible();
  const marcus = await backend.signedIn('marcus@sentrova.test');
  const { data: maya } = await marcus
    .from('users')
    .select('bubble_user_id')
    .eq('first_name', 'Maya')
    .single()
    .throwOnError();
  const phone = `21255${String(Date.now()).slice(-5)}`;
  const change = { p_target_bubble_id: maya.bubble_user_id, p_updates: { phone } };
  await marcus.rpc('admin_update_user', change).throwOnError();
  const news = button(ada, /Changed Maya Torres: phone/);
  await expect(news.first()).toBeVisible();
  const shownOnce = await news.count();
  await news.first().click();
  await expect(
    button(ada, 'Open trace in web').or(ada.getByRole('link', { name: 'Open trace in web' })),
  ).toBeVisible();
  await picture('audit-feed');
  expect(await news.count()).toBe(shownOnce);
  // A change that arrives while Ada reads doesn't move the list. She shows it with a button.
  await marcus.rpc('admin_update_user', { ...change, p_updates: { phone: '2125550101' } }).throwOnError();
  await button(ada, /^Show \d+ new/).click();
  await expect(news).toHaveCount(shownOnce + 1);

  await button(ada, 'Back').filter({ visible: true }).click();
  await button(ada, /^Admin Groups/).click();
  await expect(button(ada, /Scheduling/).filter({ visible: true })).toBeVisible();
  await picture('admin-groups');
  await button(ada, /Scheduling/)
    .filter({ visible: true })
    .click();
  await expect(ada.getByRole('switch', { name: 'SMS Channel' })).toBeVisible();
  await picture('admin-group');
  await ada.route(/admin_groups/, (route) => route.abort());
  await button(ada, /^Description/).click();
  await ada.getByRole('textbox', { name: 'Your answer' }).fill('Typed in a tunnel');
  await ada.getByRole('button', { name: 'Save', exact: true }).click();
  await answer(ada, 'Try again');
  await ada.unroute(/admin_groups/);
  await expect(ada.getByRole('textbox', { name: 'Your answer' })).toHaveValue('Typed in a tunnel');
  await ada.getByRole('button', { name: 'Save', exact: true }).click();
  await expect(button(ada, /^Description/)).toContainText('Typed in a tunnel');
  await ada.getByRole('button', { name: 'Add Member', exact: true }).click();
  await ada.getByRole('searchbox', { name: 'Search users by name or email...' }).fill('Grace');
  await button(ada, 'Grace Lin').click();
  await button(ada, 'Close').click();
  await button(ada, /^Grace Lin is Member/).click();
  await answer(ada, 'Make Moderator');
  await expect(button(ada, /^Grace Lin is Moderator/)).toBeVisible();
  await button(ada, 'Remove Grace Lin').click();
  await answer(ada, 'Remove');
  await expect(button(ada, /^Grace Lin is/)).toBeHidden();
});
