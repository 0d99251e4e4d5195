/*
 * Plays one long evening at dispatch: Dario moves two units among three calls on his board, while
 * Maya and Owen report their progress from their phones. Requests are held back or their answers
 * lost on purpose, so that changes cross each other. After most moves `agree` compares one
 * expected `Night` with the database, the board and both phones, which `stored`, `onBoard` and
 * `onPhone` bring into a comparable form. The steps depend on their order, as each starts from
 * where the last one left the units.
 */
import type { Page } from '@playwright/test';

import type { TestBackend } from '../backend/testing';

import { putMayaToWork } from './atWork';
import { expect, test } from './journey';
import { answer, button, loseAnswer, seeSheet, shown } from './person';

/**
 * The board changes units through the table itself and the phones through a function, so each side
 * can be disturbed without the other. The star at the end lets the pattern match addresses with a
 * query.
 */
const UNITS = '**/rest/v1/cad_units*';
const STEPS = '**/rpc/update_unit_status_mdt';
const SIGNS = ['CART 1', 'MEDIC 2'];
/**
 * The types serve as keys in `Night` and in the calls' numbers, so no two calls may share one.
 */
const CALLS = ['FALL', 'BURN', 'CHILL'];

/** The status of each call by its type, with the units on it: "Pending", or "In Progress, CART 1 On Scene". */
type Night = Record<string, string>;

test('two units are moved among three calls, from both sides and with lost answers, and everybody sees the same', async ({
  backend,
  page,
  openAppAs,
  openBeside,
}) => {
  test.setTimeout(300_000);
  const numbers = await prepare(backend);
  const [fall, burn, chill] = CALLS.map((type) => numbers[type]!);
  const dario = await openBeside('dario@sentrova.test', { viewport: { width: 1180, height: 820 } });
  await button(dario, 'Dispatch Console').click();
  await button(dario, /^Ironbridge Tip-Off/)
    .filter({ visible: true })
    .click();
  const maya = await openAppAs('maya@sentrova.test');
  const owen = await openBeside('owen@sentrova.test', { viewport: page.viewportSize()! });
  const phones = { 'CART 1': maya, 'MEDIC 2': owen };

  // Checks the database first, then what people see. Each check polls, because changes reach the
  // screens with a delay.
  async function agree(expected: Night): Promise<void> {
    await expect.poll(() => stored(backend)).toEqual(expected);
    await expect.poll(() => onBoard(dario, numbers)).toEqual(expected);
    for (const [sign, phone] of Object.entries(phones)) {
      // For CART 1 and "In Progress, CART 1 On Scene" under FALL, this finds FALL and cuts out "On
      // Scene", so Maya's phone has to show the fall's number and "On Scene". A unit that isn't
      // named has to show "no call". The cut takes all that follows the sign, so it works as long
      // as no other unit is listed behind it.
      const [type, call] = Object.entries(expected).find(([, told]) => told.includes(sign)) ?? [];
      const status = call?.split(`${sign} `)[1];
      await expect.poll(() => onPhone(phone)).toBe(type ? `#${numbers[type]} ${status}` : 'no call');
    }
  }
  async function openUnit(sign: string): Promise<void> {
    await dario.getByTestId(`unit-${sign}`).click();
    await seeSheet(dario);
  }
  /** Opens a call's own page. A unit that is opened from there can be assigned to the call. */
  const openCall = (number: number) => dario.getByTestId(`incident-${number}`).click();
  const backToBoard = () => button(dario, 'Go back').click();
  async function step(phone: Page, status: string): Promise<void> {
    const next = phone.getByRole('button', { name: status, exact: true });
    // `isVisible` answers at once, without waiting. The list of statuses is opened only if the
    // wanted one isn't on the screen yet.
    if (!(await next.isVisible())) await button(phone, 'Update status').click();
    await next.click();
  }

  await test.step('Dario sends CART 1 to the fall, and Maya sets out: neither gets an answer', async () => {
    await openUnit('CART 1');
    // This has to be set up before the tap whose answer is to get lost.
    await loseAnswer(dario, UNITS);
    await button(dario, `#${fall} FALL`).click();
    await agree({ FALL: 'In Progress, CART 1 Assigned', BURN: 'Pending', CHILL: 'Pending' });
    await loseAnswer(maya, STEPS);
    await step(maya, 'En Route');
    await step(maya, 'On Scene');
    await agree({ FALL: 'In Progress, CART 1 On Scene', BURN: 'Pending', CHILL: 'Pending' });
  });

  await test.step('it is needed at the burn, and the fall waits again', async () => {
    await openCall(burn!);
    await openUnit('CART 1');
    // One tap moves the unit: it leaves the fall, where it was On Scene, and starts at the burn as
    // Assigned.
    await button(dario, `Assign to CAD #${burn}`).click();
    await backToBoard();
    await agree({ FALL: 'Pending', BURN: 'In Progress, CART 1 Assigned', CHILL: 'Pending' });
    await openCall(fall!);
    // The question has to mention that no unit is left. The call stays open, because later steps
    // send units to it.
    await button(dario, 'CLOSE INCIDENT').click();
    await expect(dario.getByRole('alertdialog')).toContainText('No unit is on it now.');
    await answer(dario, 'Keep open');
    await backToBoard();
  });

  await test.step('Owen sets out for the fall as he is sent to the chill, and hears of that', async () => {
    await openUnit('MEDIC 2');
    await button(dario, `#${fall} FALL`).click();
    await expect.poll(() => onPhone(owen)).toBe(`#${fall} Assigned`);
    // Owen's "En Route" for the fall is held back while Dario sends him elsewhere, so it reaches
    // the back end too late.
    const letGo = await hold(owen, STEPS);
    await step(owen, 'En Route');
    await openCall(chill!);
    await openUnit('MEDIC 2');
    await button(dario, `Assign to CAD #${chill}`).click();
    await backToBoard();
    // Waits until the move has arrived before Owen's change is let go. Otherwise either one could
    // come first.
    await expect(dario.getByTestId(`incident-${chill}`)).toContainText('MEDIC 2');
    await letGo();
    // The alert for the fall may still be there, so the last one is read.
    await expect(owen.getByRole('alert').filter({ hasText: 'INCIDENT ASSIGNED' }).last()).toContainText(
      'CHILL',
    );
    // MEDIC 2 is Assigned and not En Route: the late step was meant for the fall and must not
    // count for the chill.
    await agree({
      FALL: 'Pending',
      BURN: 'In Progress, CART 1 Assigned',
      CHILL: 'In Progress, MEDIC 2 Assigned',
    });
  });

  await test.step('a late tap on the board doesn’t take Owen’s unit back', async () => {
    for (const status of ['En Route', 'On Scene']) await step(owen, status);
    await expect.poll(() => onPhone(owen)).toBe(`#${chill} On Scene`);
    await openUnit('MEDIC 2');
    // The same race from the other side: Dario's tap is held back until Owen's phone shows a later
    // status.
    const letGo = await hold(dario, UNITS);
    await dario.getByRole('button', { name: 'En Route', exact: true }).click();
    await step(owen, 'Patient Contact');
    await expect.poll(() => onPhone(owen)).toBe(`#${chill} Patient Contact`);
    await letGo();
    // The late change is turned down with a message, and the next step finds the unit still at
    // Patient Contact.
    await expect(dario.getByRole('alertdialog')).toContainText('The status of MEDIC 2 has since changed');
    await answer(dario, 'OK');
    await button(dario, 'Close').click();
  });

  await test.step('nor does one tap take it away from its patient', async () => {
    await openCall(fall!);
    await openUnit('MEDIC 2');
    await button(dario, `Assign to CAD #${fall}`).click();
    await expect(dario.getByRole('alertdialog')).toContainText(`Take MEDIC 2 off #${chill} CHILL?`);
    // Sending the unit elsewhere and clearing it both ask first. "Keep there" is the answer to
    // each, so nothing may change.
    await answer(dario, 'Keep there');
    await button(dario, 'Clear Unit').click();
    await answer(dario, 'Keep there');
    await button(dario, 'Close').last().click();
    await backToBoard();
    await agree({
      FALL: 'Pending',
      BURN: 'In Progress, CART 1 Assigned',
      CHILL: 'In Progress, MEDIC 2 Patient Contact',
    });
  });

  await test.step('both are free again, without an answer, and who waits for a unit can be seen', async () => {
    await openUnit('CART 1');
    await loseAnswer(dario, UNITS);
    await button(dario, 'Clear Unit').click();
    for (const status of ['Transporting', 'Arrival']) await step(owen, status);
    await loseAnswer(owen, STEPS);
    await step(owen, 'Available');
    // The burn waits again, since CART 1 was only assigned to it. The chill stays In Progress
    // without a unit, since MEDIC 2 had reached its patient.
    await agree({ FALL: 'Pending', BURN: 'Pending', CHILL: 'In Progress' });
    await expect(shown(dario, 'MEDIC 2')).toBeVisible();
  });

  await test.step('one crew goes home on its way, and its patient waits for the other', async () => {
    await openUnit('CART 1');
    await button(dario, `#${fall} FALL`).click();
    await openUnit('MEDIC 2');
    await button(dario, `#${burn} BURN`).click();
    await agree({
      FALL: 'In Progress, CART 1 Assigned',
      BURN: 'In Progress, MEDIC 2 Assigned',
      CHILL: 'In Progress',
    });
    // The crew clocks out without a word to dispatch. The unit has to leave the call by itself,
    // and the fall becomes Pending again.
    await goHome(backend, 'CART 1');
    await agree({ FALL: 'Pending', BURN: 'In Progress, MEDIC 2 Assigned', CHILL: 'In Progress' });
    // MEDIC 2 goes through all steps at the burn, so that call too stays In Progress when the unit
    // leaves.
    for (const status of ['En Route', 'On Scene', 'Patient Contact', 'Transporting', 'Arrival', 'Available'])
      await step(owen, status);
    await openUnit('MEDIC 2');
    await button(dario, `#${fall} FALL`).click();
    await agree({ FALL: 'In Progress, MEDIC 2 Assigned', BURN: 'In Progress', CHILL: 'In Progress' });
  });

  await test.step('the call is closed while Owen is on his way: he hears of it, and is free', async () => {
    await openCall(fall!);
    await button(dario, 'CLOSE INCIDENT').click();
    await answer(dario, 'Close it');
    await expect(owen.getByText(`#${fall} was closed`)).toBeVisible();
    await expect(owen.getByText(`Closed Incident · #${fall}`)).toBeVisible();
    await backToBoard();
    // The unit keeps a note of the closed call on the board until Owen reports that he is
    // available.
    await expect(dario.getByTestId('unit-MEDIC 2')).toContainText('Incident closed');
    await step(owen, 'Available');
    await expect(dario.getByTestId('unit-MEDIC 2')).not.toContainText('Incident closed');
    // Only the fall is compared here; the other two calls may have any status.
    await expect.poll(() => stored(backend)).toMatchObject({ FALL: 'Completed' });
  });
});

/**
 * Ends the shift of a unit's crew directly in the database. Only shifts that have been clocked in
 * are touched, so later ones for the same unit stay as they are.
 */
async function goHome(backend: TestBackend, sign: string): Promise<void> {
  const service = backend.serviceClient();
  const units = service.from('cad_units').select('bubble_id').eq('unit_id_searchable', sign);
  const { data: unit } = await units.single().throwOnError();
  await service
    .from('shifts')
    .update({ clock_out: new Date().toISOString(), status: 'Completed' })
    .eq('assigned_unit', unit.bubble_id)
    .not('clock_in', 'is', null)
    .throwOnError();
}

/** Creates three new calls, and makes Maya's cart available. Returns the calls' numbers by type. */
async function prepare(backend: TestBackend): Promise<Record<string, number>> {
  const { event_id } = await putMayaToWork(backend, 'Available');
  const dario = await backend.signedIn('dario@sentrova.test');
  const numbers: Record<string, number> = {};
  for (const call_type of CALLS) {
    const call = dario.from('cad_incidents').insert({ event_id, call_type, location: 'Gate 4' });
    // The database gives out the number, so it is read back from the insert. The screens show
    // calls by it.
    numbers[call_type] = (await call.select('incident_num').single().throwOnError()).data.incident_num;
  }
  return numbers;
}

/**
 * Builds the text that both readers return: "Pending" alone, or "In Progress" and "CART 1
 * Assigned" joined to "In Progress, CART 1 Assigned".
 */
const told = (status: string, units: string[]) => [status, ...units].join(', ');

async function stored(backend: TestBackend): Promise<Night> {
  const service = backend.serviceClient();
  const { data: calls } = await service
    .from('cad_incidents')
    .select('id, call_type, status')
    .in('call_type', CALLS)
    .throwOnError();
  const { data: units } = await service
    .from('cad_units')
    .select('unit_id_searchable, status, active_incident_id')
    .in('unit_id_searchable', SIGNS)
    .throwOnError();
  return Object.fromEntries(
    calls.map(({ id, call_type, status }) => {
      // A unit belongs to the call that its own row points to. With none, the text is just the
      // call's status.
      const there = units.filter((unit) => unit.active_incident_id === id);
      return [
        call_type,
        told(
          status,
          there.map((unit) => `${unit.unit_id_searchable} ${unit.status}`),
        ),
      ];
    }),
  );
}

/**
 * Reads the calls from the dispatcher's board. A unit that has left a call is still named there, marked as gone, and doesn't
 * count.
 */
async function onBoard(page: Page, numbers: Record<string, number>): Promise<Night> {
  const night: Night = {};
  for (const type of CALLS) {
    const card = page.getByTestId(`incident-${numbers[type]}`);
    // A card without a known status gives an empty text, which matches no expectation, so the poll
    // goes on.
    const status = /Pending|In Progress/.exec((await card.textContent()) ?? '')?.[0] ?? '';
    const units: string[] = [];
    for (const sign of SIGNS) {
      const isNamed = (await card.getByText(sign, { exact: true }).count()) > 0;
      // Skips a unit that the card doesn't name, or names as having left.
      if (!isNamed || (await card.getByLabel(`${sign} has left`).count()) > 0) continue;
      const unit = (await page.getByTestId(`unit-${sign}`).textContent()) ?? '';
      // The status comes from the unit's own tile, not from the card. If the tile shows none, the
      // text ends in "undefined" and the poll tries again.
      units.push(`${sign} ${ON_CALL.exec(unit)?.[0]}`);
    }
    night[type] = told(status, units);
  }
  return night;
}

const ON_CALL = /Assigned|En Route|On Scene|Patient Contact|Transporting|Arrival/;

/**
 * Reads only from the heading of the active call onwards, so that a status word further up isn't
 * taken for the unit's. The result looks like "#12 On Scene".
 */
async function onPhone(page: Page): Promise<string> {
  const text = (await page.locator('#root').textContent()) ?? '';
  const call = /Active Incident · (#\d+)/.exec(text);
  return call ? `${call[1]} ${ON_CALL.exec(text.slice(call.index))?.[0]}` : 'no call';
}

/** Holds back the changes that this page sends to this address, until the returned function is called. */
async function hold(page: Page, address: string): Promise<() => Promise<void>> {
  let letGo = () => {};
  // The promise runs its callback at once, so `letGo` is the real release before the first request
  // can arrive.
  const isFree = new Promise<void>((resolve) => (letGo = resolve));
  await page.route(address, async (route) => {
    // Reading goes on while changes wait, so the page still hears what others do. `fallback` then
    // hands the request to any earlier route for it, or to the network.
    if (route.request().method() !== 'GET') await isFree;
    await route.fallback();
  });
  // Releases first and removes the route after that. Without a handler, `unroute` removes all of
  // the page's routes for this address.
  return async () => {
    letGo();
    await page.unroute(address);
  };
}
