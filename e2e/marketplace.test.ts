/*
 * Follows open shifts between the office and a member of staff: offered, taken back, asked for,
 * given and declined. Maya acts in the browser, while Sofia's part goes straight to the back end
 * under her own session, so each change that Maya sees there has reached her page from outside.
 * The tests share one back end, so each starts with `offerOnePool`, which clears what earlier ones
 * left and returns the ids and the event name that the others steps look for.
 */
import type { Page } from '@playwright/test';

import type { TestBackend } from '../backend/testing';

import { expect, test } from './journey';
import { answer, button, legacyIdOf, shown } from './person';

const MAYA = 'maya@sentrova.test';

/** Leaves two identical shifts as the only open ones. Nobody has answered them. */
async function offerOnePool(backend: TestBackend) {
  const service = backend.serviceClient();
  // The filter matches each row that has an id, so both tables are emptied. Old answers or blocked
  // times could keep the pool out of Maya's list.
  for (const table of ['shift_interest', 'availability_blocks']) {
    await service.from(table).delete().not('id', 'is', null).throwOnError();
  }
  // This has to come before the pool is opened, or it would take the pool back as well.
  await service.from('shifts').update({ status: 'Unpublished' }).eq('status', 'Open').throwOnError();
  const { data: pool } = await service
    .from('shifts')
    .update({ status: 'Open', provider: null })
    .like('bubble_id', 'demo_%_open_pool_%')
    .select('bubble_id, events(event_name)')
    .returns<{ bubble_id: string; events: { event_name: string } }[]>()
    .throwOnError();
  // The shifts are alike, so the first one's event stands for them all. The pool must not be
  // empty.
  return { shiftIds: pool.map(({ bubble_id }) => bubble_id), event: pool[0]!.events.event_name };
}

async function openPart(page: Page, name: RegExp) {
  await button(page, /^Shifts/).click();
  await button(page, name).click();
}

/**
 * More than one Back button can match at a time, so the last visible one is pressed.
 */
const goBack = (page: Page) => button(page, 'Back').filter({ visible: true }).last().click();

test('an opening that is taken back, or closed to somebody, leaves their list by itself', async ({
  backend,
  openAppAs,
}) => {
  const { shiftIds, event } = await offerOnePool(backend);
  const sofia = await backend.signedIn('sofia@sentrova.test');
  const page = await openAppAs(MAYA);
  await openPart(page, /^Open Shifts/);
  const opening = button(page, new RegExp(`^Interested: ${event}`));
  await expect(opening).toBeVisible();
  // Each call gets a fresh idempotency key, so that none is taken for a repeat of an earlier one.
  const call = async (name: string) => {
    const body = { shift_bubble_ids: shiftIds, idempotency_key: crypto.randomUUID() };
    expect((await sofia.functions.invoke(name, { body })).data).toMatchObject({ ok: true });
  };
  // Nothing is pressed or reloaded on Maya's page from here on: the opening has to go and come
  // back by itself.
  await call('shift-unpublish');
  await expect(opening).toBeHidden();
  await call('shift-publish');
  await expect(opening).toBeVisible();

  const service = backend.serviceClient();
  // Replaces the main role and the approved ones together, so that no approval of the former role
  // keeps the opening in the list.
  const setRole = (role: string) =>
    service
      .from('users')
      .update({ primary_role: role, approved_roles: [role] })
      .eq('email', MAYA)
      .throwOnError();
  await setRole('Logistics');
  await expect(opening).toBeHidden();
  await setRole('EMT');
  await expect(opening).toBeVisible();
});

test('Maya asks for a shift, Sofia gives it to her, and she sees that she was selected', async ({
  backend,
  openAppAs,
  picture,
}) => {
  const { shiftIds, event } = await offerOnePool(backend);
  const page = await openAppAs(MAYA);
  await openPart(page, /^Open Shifts/);
  // The two identical shifts appear as a single entry that counts them.
  await expect(shown(page, '2 openings')).toBeVisible();
  await picture('open-shifts');

  // The first try fails at the back end. The app has to say so, and must not show the shift as
  // marked.
  await backend.fault({ kind: 'fail', path: '/rpc/express_interest_group' });
  await button(page, new RegExp(`^Interested: ${event}`)).click();
  await expect(page.getByRole('alertdialog')).toContainText("Couldn't save");
  await answer(page, 'OK');
  await expect(shown(page, 'Marked Interested')).toBeHidden();

  await button(page, new RegExp(`^Interested: ${event}`)).click();
  await expect(shown(page, 'Marked Interested')).toBeVisible();
  await picture('marked-interested');
  await button(page, 'Done').click();
  // The pool was all that was open, so the list is empty once Maya has answered it.
  await expect(shown(page, 'No open shifts available at this time.')).toBeVisible();

  await goBack(page);
  await button(page, /^My Responses/).click();
  const bid = button(page, new RegExp(`${event}.*Waiting on scheduling`));
  await expect(bid).toBeVisible();
  await picture('my-responses');

  const sofia = await backend.signedIn('sofia@sentrova.test');
  // Both shifts of the pool are passed with one person, as Maya has answered the group and not a
  // single shift.
  await sofia
    .rpc('assign_shift_group_users_tx', {
      p_pool_shift_bubble_ids: shiftIds,
      p_user_bubble_ids: [await legacyIdOf(backend, MAYA)],
    })
    .throwOnError();
  // Once decided, the response is found under History, with "Selected" in place of "Waiting on
  // scheduling".
  await button(page, /^History \(/).click();
  await button(page, new RegExp(`${event}.*Selected`)).click();
  await expect(shown(page, 'You were selected for this shift')).toBeVisible();
  await picture('selected');
  // Without `exact`, the name would also match longer ones that contain "Close".
  await page.getByRole('button', { name: 'Close', exact: true }).click();

  await goBack(page);
  await button(page, /^My Upcoming Shifts/).click();
  await expect(shown(page, event)).toBeVisible();
});

test('who is unavailable sees the shift no more, until they take the blocked time back', async ({
  backend,
  openAppAs,
  picture,
}) => {
  const { event } = await offerOnePool(backend);
  const page = await openAppAs(MAYA);
  await openPart(page, /^Open Shifts/);
  // A locator looks the button up anew on each use, so this one serves before the block, during it
  // and after it.
  const decline = button(page, `Not Interested: ${event}`);

  await backend.fault({ kind: 'fail', path: '/rpc/mark_unavailable_for_shifts' });
  await decline.click();
  await picture('not-interested');
  await button(page, "I'm unavailable that day").click();
  await expect(page.getByRole('alertdialog')).toContainText("Couldn't save");
  await answer(page, 'OK');
  // The fault is lifted before the second try, which has to go through.
  await backend.liftFaults();

  await decline.click();
  await button(page, "I'm unavailable that day").click();
  await expect(shown(page, 'Time blocked')).toBeVisible();
  await expect(decline).toBeHidden();

  await goBack(page);
  await button(page, /^My Responses/).click();
  await button(page, /^My Availability/).click();
  // The blocked time names the event it came from, which tells it apart from other entries.
  await expect(shown(page, `From your response to ${event}`)).toBeVisible();
  await picture('availability');
  await button(page, /^Remove the block/).click();
  await answer(page, 'Remove');
  await expect(shown(page, `From your response to ${event}`)).toBeHidden();

  // One step back leads to the responses, the next to the shifts, where the opening has to be
  // listed again.
  await goBack(page);
  await goBack(page);
  await button(page, /^Open Shifts/).click();
  await expect(decline).toBeVisible();
});
