import type { Page } from '@playwright/test';

import { BACK_END, expect, test } from './journey';
import { answer, button, loseAnswer, shown } from './person';

const DARIO = 'dario@sentrova.test';
const SOFIA = 'sofia@sentrova.test';
const MARCUS = 'marcus@sentrova.test';

async function openQueue(page: Page) {
  await button(page, 'Resources').click();
  await button(page, /^Ops Task Queue/).click();
  await button(page, 'Ironbridge Tip-Off Classic').click();
  await expect(button(page, /^Move /).first()).toBeVisible();
}

const titles = (page: Page) =>
  button(page, /^Move /)
    .filter({ visible: true })
    .evaluateAll((grips) => grips.map((grip) => grip.getAttribute('aria-label')!.slice('Move '.length)));

async function post(page: Page, place: string) {
  await button(page, 'Create Task').first().click();
  await page.getByRole('radio', { name: 'Restock', exact: true }).click();
  await button(page, /^Location \/ Tent/).click();
  await page.getByRole('textbox', { name: 'Location / Tent' }).fill(place);
  await button(page, 'Save').click();
  await expect(shown(page, place)).toBeVisible();
}

const send = (page: Page) => button(page, 'Create Task').filter({ visible: true }).last().click();

test('an errand whose answer got lost is there once, and of two who claim it one has it', async ({
  openAppAs,
  openBeside,
  picture,
}) => {
  const dario = await openAppAs(DARIO);
  await openQueue(dario);
  await picture('ops-tasks');
  const marcus = await openBeside(MARCUS);
  await openQueue(marcus);

  await post(dario, 'Gate 9');
  await picture('new-ops-task');
  await loseAnswer(dario, '**/rest/v1/ops_tasks*');
  await send(dario);
  await expect(shown(marcus, 'Restock: Gate 9')).toBeVisible();
  await expect.poll(() => titles(dario)).toContain('Restock: Gate 9');
  const all = await titles(marcus);
  expect(all.filter((title) => title === 'Restock: Gate 9')).toHaveLength(1);

  // Marcus's claim is held back, so that he and Dario both still see the task as free.
  await marcus.route('**/rest/v1/ops_tasks*', (route) =>
    route.request().method() === 'PATCH' ? setTimeout(() => void route.continue(), 1500) : route.continue(),
  );
  await button(marcus, 'Claim: Restock: Gate 9').click();
  await button(dario, 'Claim: Restock: Gate 9').click();
  await expect(marcus.getByRole('alertdialog')).toContainText('Dario Petrov already has this task.');
  await answer(marcus, 'OK');
  await expect(button(marcus, 'Claim: Restock: Gate 9')).toBeHidden();
  await expect(shown(marcus, 'Dario Petrov')).toBeVisible();

  await dario.route(BACK_END, (route) => route.abort());
  await button(dario, 'Start: Restock: Gate 9').click();
  await expect(dario.getByRole('alertdialog')).toContainText("Can't reach the server");
});

test('what Sofia moves among the restocks stands where she put it for everybody', async ({
  openAppAs,
  openBeside,
}) => {
  const dario = await openAppAs(DARIO);
  await openQueue(dario);
  await post(dario, 'Post 1');
  await send(dario);
  await expect.poll(() => titles(dario)).toContain('Restock: Post 1');
  const before = await titles(dario);

  const sofia = await openBeside(SOFIA);
  await openQueue(sofia);
  await button(sofia, /^Type/).click();
  await sofia.getByRole('radio', { name: 'Restock', exact: true }).click();
  await expect
    .poll(async () => (await titles(sofia)).every((title) => title.startsWith('Restock')))
    .toBe(true);
  const restocks = await titles(sofia);
  const last = restocks.at(-1)!;
  await sofia.getByRole('button', { name: `Move ${last}`, exact: true }).click();
  await answer(sofia, restocks.length > 2 ? 'To the top' : 'Up');
  await expect.poll(async () => (await titles(sofia))[0]).toBe(last);

  const others = before.filter((title) => title !== last);
  others.splice(others.indexOf(restocks[0]!), 0, last);
  await expect.poll(() => titles(dario)).toEqual(others);
});

test('who is given a task is led to it, and still sees it once it is done', async ({
  openAppAs,
  openBeside,
  picture,
}) => {
  const dario = await openAppAs(DARIO);
  await openQueue(dario);
  await post(dario, 'Gate 2');
  await dario.getByRole('switch', { name: 'Assign to Someone' }).click();
  await button(dario, /^Assignee/).click();
  await dario.getByRole('radio', { name: 'Marcus Hale' }).click();
  await send(dario);
  await expect.poll(() => titles(dario)).toContain('Restock: Gate 2');

  const marcus = await openBeside(MARCUS);
  await button(marcus, /^Notifications/).click();
  await marcus.getByText('New Ops Task: Restock: Gate 2').click();
  await marcus.getByRole('tab', { name: 'Open' }).click();
  await button(marcus, /^Restock: Gate 2/).click();
  await button(marcus, 'Start Task').click();
  await button(marcus, 'Complete').filter({ visible: true }).last().click();
  await expect(button(marcus, 'Reopen')).toBeVisible();
  await expect(shown(marcus, 'Completed')).toBeVisible();

  await dario.getByText('Restock: Gate 2').first().click();
  await expect(button(dario, 'Reopen')).toBeVisible();
  await picture('ops-task');
  await expect(dario.getByText('Status updated')).toHaveCount(2);
  await button(marcus, 'Reopen').click();
  await expect(dario.getByText('Status updated')).toHaveCount(3);
});

test('who keeps the fleet files a paper, and nobody else reads it', async ({
  backend,
  openAppAs,
  picture,
}) => {
  const uma = await openAppAs('uma@sentrova.test');
  await button(uma, 'Resources').click();
  await button(uma, /^Vehicle Records/).click();
  await button(uma, /^Supply Truck/).click();
  await expect(button(uma, /^Insurance card/)).toBeVisible();
  await picture('vehicle-records');

  await button(uma, 'Add').click();
  await uma.getByRole('textbox', { name: 'Title' }).fill('Brake repair');
  await uma.getByRole('radio', { name: 'Repair' }).click();
  await uma.getByRole('textbox', { name: /^Expiry date/ }).fill('2027-02-30');
  const chooser = uma.waitForEvent('filechooser');
  await button(uma, 'Attach photo').click();
  await (
    await chooser
  ).setFiles('backend/seed/files/chat-attachments/7e000000-0000-4000-8000-000000000001/north-gate.jpg');
  await expect(button(uma, 'Change photo')).toBeVisible();
  await button(uma, 'Save record').click();
  await expect(uma.getByRole('alertdialog')).toContainText('Invalid expiry date');
  await answer(uma, 'OK');
  await uma.getByRole('textbox', { name: /^Expiry date/ }).fill('2027-02-28');
  await picture('vehicle-record-upload');
  await button(uma, 'Save record').click();
  await expect(button(uma, /^Brake repair/)).toContainText('Repair • expires 2027-02-28');

  const papers = (await backend.signedIn('dario@sentrova.test')).from('vehicle_maintenance_records');
  const { data } = await papers.select('document_path').eq('title', 'Brake repair').single().throwOnError();
  const maya = await backend.signedIn('maya@sentrova.test');
  expect((await maya.from('vehicle_maintenance_records').select()).data).toEqual([]);
  expect((await maya.storage.from('vehicle-records').download(data.document_path)).data).toBeNull();
});
