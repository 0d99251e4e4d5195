/*
 * Follows one shift from draft to decision on two screens at once, Sofia's as the scheduler and
 * Hana's as one who asks for it. leaveOneDraft first clears the pool, so that the shift the test
 * finds can only be this one. The shift is published twice: the first time opens it to requests,
 * and the second makes the assignment known. Maya takes part only through the backend.
 */
import type { TestBackend } from '../backend/testing';

import { expect, test } from './journey';
import { answer, button, shown } from './person';

const HANA = 'hana@sentrova.test';
const SOFIA = 'sofia@sentrova.test';

/** Leaves one draft as the only shift to fill. Nobody can have asked for it yet. */
async function leaveOneDraft(backend: TestBackend) {
  const service = backend.serviceClient();
  for (const table of ['shift_interest', 'availability_blocks']) {
    await service.from(table).delete().not('id', 'is', null).throwOnError();
  }
  const shifts = () => service.from('shifts');
  // Cancelling comes first. In the other order the new draft would be "Unpublished" as well and be
  // cancelled with the rest.
  await shifts().update({ status: 'Cancelled' }).in('status', ['Open', 'Unpublished']).throwOnError();
  const { data } = await shifts()
    .update({ status: 'Unpublished', provider: null })
    .like('bubble_id', 'demo_%_open_pool_1')
    .select('id, bubble_id, events(event_name)')
    .returns<{ id: string; bubble_id: string; events: { event_name: string } }[]>()
    .throwOnError();
  // If the pattern matched no shift, reading its events throws here.
  return { ...data[0]!, event: data[0]!.events.event_name };
}

test('two ask for a shift, Sofia gives it to one, and the other reads "Not Selected"', async ({
  backend,
  openAppAs,
  openBeside,
}) => {
  const { id, bubble_id, event } = await leaveOneDraft(backend);
  const scheduler = await backend.signedIn(SOFIA);
  const publish = async () => {
    // Each call gets a fresh key, so that the second publish isn't taken for a repeat of the
    // first.
    const body = { shift_bubble_ids: [bubble_id], idempotency_key: crypto.randomUUID() };
    const { data } = await scheduler.functions.invoke('shift-publish', { body });
    expect(data).toMatchObject({ published_ids: [bubble_id] });
  };

  const sofia = await openBeside(SOFIA, { viewport: { width: 820, height: 1180 } });
  await button(sofia, 'Resources').click();
  await button(sofia, /^Scheduling/).click();
  await button(sofia, /^Unpublished/).click();
  await button(sofia, /Unassigned/).click();
  await expect(shown(sofia, 'No one assigned')).toBeVisible();
  await publish();

  const maya = await backend.signedIn('maya@sentrova.test');
  await maya.rpc('express_interest_group', { p_shift_ids: [id] }).throwOnError();
  const hana = await openAppAs(HANA);
  await button(hana, /^Shifts/).click();
  await button(hana, /^Open Shifts/).click();
  await button(hana, new RegExp(`^Interested: ${event}`)).click();
  await button(hana, 'Done').click();

  // Maya asked through the backend and Hana on her screen, which makes 2. Sofia's page was open
  // before both and isn't reloaded, so this also checks that it updates by itself.
  await expect(shown(sofia, 'Interested in this shift (2)')).toBeVisible();
  await sofia.getByRole('checkbox', { name: /Maya Torres/ }).click();
  await button(sofia, 'Assign to this shift').click();
  await answer(sofia, 'Assign anyway');
  await expect(
    shown(sofia, 'Maya Torres has been assigned to this shift. Publish it to notify them.'),
  ).toBeVisible();
  await answer(sofia, 'OK');

  // As long as the shift is a draft, nobody has won or lost it.
  await button(hana, 'Back').filter({ visible: true }).last().click();
  await button(hana, /^My Responses/).click();
  await expect(button(hana, new RegExp(`${event}.*Waiting on scheduling`))).toBeVisible();
  await publish();
  await button(hana, /^History \(/).click();
  await expect(button(hana, new RegExp(`${event}.*Not Selected`))).toBeVisible();

  await expect(sofia.getByText(/^Maya Torres, by Sofia Marsh/).first()).toBeVisible();
  await expect(sofia.getByText(/^Hana Wells, by Sofia Marsh/).first()).toBeVisible();
});
