import { expect, test } from './journey';
import { answer, button, shown } from './person';

test('an administrator looks at the approvals as a scheduler, is told so there, and decides nothing for her', async ({
  openAppAs,
  picture,
}) => {
  const page = await openAppAs('ada@sentrova.test');
  await button(page, 'Resources').click();
  await button(page, /^Impersonate User/).click();
  await page.getByPlaceholder('Search users...').fill('Sofia');
  await button(page, /^Sofia Marsh/).click();
  await answer(page, 'Impersonate');
  await button(page, 'Resources').click();
  await button(page, /^Scheduling/).click();
  await button(page, /Approvals/).click();

  await expect(shown(page, 'Viewing as Sofia Marsh (Level 5)')).toBeVisible();
  await shown(page, 'Hana Wells').click();
  await button(page, 'Assign Selected (1)').click();
  await expect(page.getByText(/You see the app as somebody else/)).toBeVisible();
  await answer(page, 'OK');
  await picture('viewing-approvals');

  await button(page, 'Exit impersonation').click();
  await expect(page.getByText(/^Hi Ada/)).toBeVisible();
  await expect(page.getByText(/^Viewing as/)).toBeHidden();
});
