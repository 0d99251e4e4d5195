/** @jest-environment ./src/testing/withBackend.ts */
import { backend, signIn } from '@/testing/backend';
import { inHours } from '@/testing/inHours';
import { loseAnswer } from '@/testing/lostAnswer';
import { changeShift, historyOf, readShift, setShifts } from '@/testing/shifts';
import { GRACE, HANA, MAYA } from '@/testing/people';

import { publishShifts, unpublishShifts } from '../shifts/publishing';

import { changeEventSettings, eventSettingsAudit } from './events/eventSettings';
import { applyEventExtension } from './events/eventWindow';
import { createEvent, deleteEvent } from './events/eventWrites';
import { newLocalId } from './newId';
import {
  ShiftChangedMeanwhile,
  createShift,
  deleteShift,
  ProviderBusy,
  updateShift,
} from './shifts/shiftWrites';

const service = backend.serviceClient();
const noticesOf = async (who: string) => {
  const client = await backend.signedIn(`${who}@sentrova.test`);
  const { data } = await client
    .from('app_notifications')
    .select('title')
    .gt('created_at', began)
    .order('created_at');
  return data!.map(({ title }) => title as string);
};
let began: string;
beforeEach(async () => {
  began = new Date().toISOString();
  await signIn('sofia@sentrova.test');
});

describe('changing a shift', () => {
  test('another provider begins anew, and both are told', async () => {
    await setShifts({ bubble_id: 'a', provider: MAYA, status: 'Confirmed', confirmation: inHours(-1) });
    await updateShift('a', { providerId: HANA, status: 'Confirmed' });
    expect(await readShift('a')).toMatchObject({ provider: HANA, status: 'Assigned', confirmation: null });
    expect([await noticesOf('maya'), await noticesOf('hana')]).toEqual([
      ['You are no longer on this shift'],
      ['You have a new shift'],
    ]);
    // The answer got lost, and the scheduler tries again.
    await updateShift('a', { providerId: HANA });
    expect((await noticesOf('hana')).length).toBe(1);
    expect(await historyOf('a')).toEqual(['shift.update']);

    await updateShift('a', { providerId: null });
    expect(await readShift('a')).toMatchObject({ provider: null, status: 'Unpublished' });
  });

  test('nobody works twice at a time, however the shift comes to them', async () => {
    const busy = { bubble_id: 'busy', provider: MAYA };
    await setShifts(busy, { bubble_id: 'open' }, { bubble_id: 'later', at: 40, provider: MAYA });
    await expect(updateShift('open', { providerId: MAYA })).rejects.toThrow(ProviderBusy);
    const now = { startDate: inHours(25), endDate: inHours(30) };
    await expect(updateShift('later', now)).rejects.toThrow(ProviderBusy);
    const draft = { eventId: 'fair', shiftType: 'EMT', providerId: MAYA, ...now };
    await expect(createShift(newLocalId('shift'), draft)).rejects.toThrow(ProviderBusy);
    expect(await readShift('open')).toMatchObject({ provider: null, status: 'Open' });

    await changeShift('later', { shift_start_date: null, shift_end_date: null });
    await expect(updateShift('later', now)).rejects.toThrow(ProviderBusy);
  });

  test('a draft without times is shown to nobody', async () => {
    await setShifts({ bubble_id: 'a', status: 'Unpublished' });
    await changeShift('a', { shift_end_date: null });
    expect(await publishShifts(['a'])).toMatchObject({
      publishedIds: [],
      skipped: [{ reason: 'Unpublished' }],
    });
  });

  test('a draft that is sent again stays as it is, also when its provider works elsewhere by now', async () => {
    await setShifts({ bubble_id: 'later', at: 26 });
    const draft = { eventId: 'fair', shiftType: 'EMT', startDate: inHours(25), endDate: inHours(30) };
    const id = newLocalId('shift');
    await createShift(id, { ...draft, providerId: MAYA });
    await changeShift(id, { provider: HANA, status: 'Assigned' });
    await changeShift('later', { provider: MAYA, status: 'Assigned' });
    await createShift(id, { ...draft, providerId: MAYA });
    expect(await readShift(id)).toMatchObject({ provider: HANA, status: 'Assigned' });
    const endless = createShift(newLocalId('shift'), { ...draft, endDate: draft.startDate });
    await expect(endless).rejects.toMatchObject({ message: 'End must be after start.' });
  });

  test('only what was changed is written, and what others have changed is asked about', async () => {
    await setShifts({ bubble_id: 'a', shift_notes: 'Old' });
    const before = { notes: 'Old', techBagRequired: false, stateVisibility: null, providerId: null };
    await changeShift('a', { shift_notes: 'From Marcus', provider: HANA, status: 'Assigned' });
    await updateShift('a', { techBagRequired: true, stateVisibility: [] }, before);
    expect(await readShift('a')).toMatchObject({
      provider: HANA,
      tech_bag_required: true,
      shift_notes: 'From Marcus',
      state_visibility: null,
    });
    const refusal = await updateShift('a', { notes: 'Mine' }, before).catch((error: unknown) => error);
    expect(refusal).toBeInstanceOf(ShiftChangedMeanwhile);
    expect(refusal).toMatchObject({ fields: ['notes'] });
    await updateShift('a', { notes: 'Mine' });
    expect(await readShift('a')).toMatchObject({ shift_notes: 'Mine' });
  });

  test('of two schedulers who fill a shift at the same moment, one is told', async () => {
    await setShifts({ bubble_id: 'a' });
    const before = { providerId: null, status: 'Open' };
    const assign = (providerId: string) => updateShift('a', { providerId, status: 'Unpublished' }, before);
    const answers = await Promise.allSettled([assign(MAYA), assign(HANA)]);
    expect(answers.filter(({ status }) => status === 'fulfilled').length).toBe(1);
    expect(answers).toContainEqual({ status: 'rejected', reason: expect.any(ShiftChangedMeanwhile) });

    // Two people can change different fields at the same time.
    await Promise.all([
      updateShift('a', { notes: 'Gate 4' }, { notes: null }),
      updateShift('a', { techBagRequired: true }, { techBagRequired: false }),
    ]);
    expect(await readShift('a')).toMatchObject({ shift_notes: 'Gate 4', tech_bag_required: true });
  });

  test('who is clocked in stays on the shift, and worked hours keep it', async () => {
    await setShifts({ bubble_id: 'a', at: -2, provider: MAYA, status: 'In Progress', clock_in: inHours(-2) });
    const tomorrow = { startDate: inHours(22), endDate: inHours(30) };
    const yesterday = { startDate: inHours(-26), endDate: inHours(-18) };
    for (const change of [{ providerId: null }, tomorrow, yesterday]) {
      await expect(updateShift('a', change)).rejects.toThrow(
        'Create another shift for the rest. If they checked in by mistake, tap "Reset Check-In" first.',
      );
    }
    await expect(updateShift('a', { status: 'Cancelled' })).rejects.toThrow('They have to check out first.');
    await expect(deleteShift('a')).rejects.toThrow('This shift has been worked');
    await expect(updateShift('a', { endDate: inHours(-3) })).rejects.toThrow('End must be after start.');
    expect(await readShift('a')).toMatchObject({ provider: MAYA, status: 'In Progress' });
    await changeShift('a', { clock_out: inHours(0), status: 'Completed' });
    for (const change of [{ providerId: HANA }, tomorrow]) {
      await expect(updateShift('a', change)).rejects.toThrow(/Create another shift for the rest\.$/);
    }
  });

  test('a begun shift keeps its day, however long it is, and its times can be corrected', async () => {
    const begun = { provider: MAYA, status: 'In Progress' };
    await setShifts({ bubble_id: 'long', at: 0, ...begun, clock_in: inHours(-0.3) });
    await changeShift('long', { shift_end_date: inHours(24) });
    const dayBefore = { startDate: inHours(-24), endDate: inHours(0) };
    for (const change of [dayBefore, { startDate: dayBefore.startDate }]) {
      await expect(updateShift('long', change)).rejects.toThrow('Create another shift for the rest.');
    }
    await updateShift('long', { startDate: inHours(-1) });
    const beforeCheckIn = updateShift('long', { endDate: inHours(-0.5) });
    await expect(beforeCheckIn).rejects.toThrow('Create another shift for the rest.');

    // Planned for the wrong day or hour, begun only after the end, and called off soon after the check-in.
    for (const [at, startDate, endDate] of [
      [24, inHours(0), inHours(8)],
      [2, inHours(-8), inHours(10)],
      [-9, inHours(-9), inHours(-2)],
      [-1, inHours(-1), inHours(0.5)],
    ] as const) {
      await setShifts({ bubble_id: 'a', at, ...begun, clock_in: inHours(0) });
      await updateShift('a', { startDate, endDate });
      expect(await readShift('a')).toMatchObject({ status: 'In Progress' });
    }
  });

  test.each([
    ['it is free', { status: 'Available', active_incident_id: null }, 'In Progress'],
    ['nobody needs it at its call', { status: 'On Scene' }, 'Completed'],
  ])('whoever is with a patient keeps their unit until %s', async (_, change, callStatus) => {
    const atWork = { at: -2, provider: MAYA, status: 'In Progress', clock_in: inHours(-2) };
    await setShifts({ bubble_id: 'a', assigned_unit: 'cart ', assigned_facility: '', ...atWork });
    const { data: call } = await service
      .from('cad_incidents')
      .insert({ event_id: 'fair', call_type: 'HEAT' })
      .select('id, incident_num')
      .single()
      .throwOnError();
    const onCall = { status: 'Patient Contact', active_incident_id: call.id };
    const unit = { bubble_id: 'cart', event_id: 'fair', unit_id_searchable: 'CART 1', ...onCall };
    await service.from('cad_units').upsert(unit, { onConflict: 'bubble_id' }).throwOnError();
    const refusal = `The provider's unit is still working call #${call.incident_num} HEAT.`;
    await expect(updateShift('a', { assignedUnit: null })).rejects.toThrow(refusal);
    await expect(updateShift('a', { assignedFacility: 'tent' })).rejects.toThrow(refusal);
    await updateShift('a', { notes: 'Gate 4', assignedUnit: 'cart', assignedFacility: null });
    expect(await readShift('a')).toMatchObject({ assigned_unit: 'cart ', assigned_facility: '' });

    await service.from('cad_units').update(change).eq('bubble_id', 'cart').throwOnError();
    await service.from('cad_incidents').update({ status: callStatus }).eq('id', call.id).throwOnError();
    await updateShift('a', { assignedUnit: null });
    expect(await readShift('a')).toMatchObject({ assigned_unit: null, shift_notes: 'Gate 4' });
  });

  test('a bidder chosen for a draft hears of it when it is published, and so do the others', async () => {
    const { a } = await setShifts({ bubble_id: 'a' });
    for (const who of ['maya', 'hana']) {
      const client = await backend.signedIn(`${who}@sentrova.test`);
      await client.rpc('express_interest_group', { p_shift_ids: [a] }).throwOnError();
    }
    await updateShift('a', { providerId: MAYA, status: 'Unpublished' });
    expect([await noticesOf('maya'), await noticesOf('hana')]).toEqual([[], []]);
    expect(await publishShifts(['a'])).toMatchObject({ assignedIds: ['a'] });
    expect([await noticesOf('maya'), await noticesOf('hana')]).toEqual([
      ['You have a new shift'],
      ['Not selected'],
    ]);
  });

  test('a shift that becomes a draft again is told of, as its provider no longer sees it, unless it is over', async () => {
    await setShifts({ bubble_id: 'a', provider: MAYA }, { bubble_id: 'over', at: -20, provider: HANA });
    expect(await unpublishShifts(['a', 'over'])).toMatchObject({ success: true, skipped: [] });
    await publishShifts(['over']);
    await deleteShift('a');
    expect([await noticesOf('maya'), await noticesOf('hana')]).toEqual([['Your shift was withdrawn'], []]);
  });

  test('a cancelled and a deleted shift are told of', async () => {
    await setShifts({ bubble_id: 'a', provider: MAYA }, { bubble_id: 'b', at: 40, provider: HANA });
    await updateShift('a', { status: 'Cancelled' });
    await deleteShift('b');
    expect([await noticesOf('maya'), await noticesOf('hana')]).toEqual([
      ['Your shift was cancelled'],
      ['Your shift was cancelled'],
    ]);
    expect(await historyOf('b')).toEqual(['shift.delete']);
    await expect(deleteShift('b')).rejects.toThrow('Shift not found.');
  });

  test('a shift whose deletion got no answer is gone, and nobody reads that it failed', async () => {
    await setShifts({ bubble_id: 'a' });
    loseAnswer('rpc/rpc_shift_delete_with_audit');
    await deleteShift('a');
    expect(await historyOf('a')).toEqual(['shift.delete']);
  });

  test('people are told once, also when the scheduler’s phone loses its signal before', async () => {
    const { a } = await setShifts({ bubble_id: 'a', provider: MAYA }, { bubble_id: 'b', provider: HANA });
    const sofia = await backend.signedIn('sofia@sentrova.test');
    // Sofia's phone never gets the answer to this deletion.
    const { data: answer } = await sofia.rpc('rpc_shift_delete_with_audit', { p_id: a }).throwOnError();
    await deleteShift('b');
    const minutePasses = async () => (await service.functions.invoke('late-notices')).data.told;
    expect([await minutePasses(), await noticesOf('maya')]).toEqual([0, []]);
    expect([await minutePasses(), await minutePasses()]).toEqual([1, 0]);
    // Sofia's phone wakes up, and sends its notice late.
    await sofia.functions.invoke('send_app_notification', { body: answer.notifications[0] });
    for (const who of ['maya', 'hana']) expect(await noticesOf(who)).toEqual(['Your shift was cancelled']);
  });

  test('whoever is deactivated before people are told hears nothing, from no phone and not from the server', async () => {
    const { a, b } = await setShifts(
      { bubble_id: 'a', provider: MAYA },
      { bubble_id: 'b', provider: MAYA, at: 40 },
    );
    const sofia = await backend.signedIn('sofia@sentrova.test');
    const { data: answer } = await sofia.rpc('rpc_shift_delete_with_audit', { p_id: a }).throwOnError();
    await sofia.rpc('rpc_shift_delete_with_audit', { p_id: b }).throwOnError();
    const setDisabled = (disabled: boolean) =>
      service.from('users').update({ disabled }).eq('bubble_user_id', MAYA).throwOnError();
    await setDisabled(true);
    await sofia.functions.invoke('send_app_notification', { body: answer.notifications[0] });
    for (let minute = 0; minute < 2; minute++) await service.functions.invoke('late-notices');
    await setDisabled(false);
    expect(await noticesOf('maya')).toEqual([]);
  });

  test('schedulers also hear of a person without a name', async () => {
    await setShifts({ bubble_id: 'a', provider: HANA });
    const change = (fields: object) =>
      service.from('users').update(fields).eq('bubble_user_id', HANA).throwOnError();
    await change({ full_name: null });
    await change({ disabled: true });
    for (let minute = 0; minute < 2; minute++) await service.functions.invoke('late-notices');
    await change({ full_name: 'Hana Wells', disabled: false });
    expect(await noticesOf('sofia')).toEqual(['Plans have changed']);
  });

  test('nobody hears of a shift that they have lost again before they knew of it', async () => {
    const { a, b } = await setShifts({ bubble_id: 'a' }, { bubble_id: 'b', at: 40 });
    const sofia = await backend.signedIn('sofia@sentrova.test');
    const change = async (id: unknown, fields: object) => {
      const { data } = await sofia
        .rpc('rpc_shift_update_with_audit', { p_id: id, p_changes: fields })
        .throwOnError();
      return data.notifications;
    };
    const [unsent] = await change(a, { provider: MAYA });
    await change(b, { provider: MAYA });
    await change(a, { shift_end_date: inHours(33) });
    await unpublishShifts(['a']);
    await sofia.functions.invoke('send_app_notification', { body: unsent });
    for (let minute = 0; minute < 2; minute++) await service.functions.invoke('late-notices');
    expect(await noticesOf('maya')).toEqual(['You have a new shift']);
  });

  test.each([
    ['lie ahead', [{}, { at: 40 }]],
    ['run', [{ at: -1, status: 'In Progress', clock_in: inHours(-1) }]],
  ])(
    'schedulers hear whose shifts that %s need somebody else, while a person is deactivated',
    async (_, shifts) => {
      await setShifts(
        ...shifts.map((shift, index) => ({ bubble_id: `gone-${index}`, provider: HANA, ...shift })),
      );
      const setDisabled = (disabled: boolean) =>
        service.from('users').update({ disabled }).eq('bubble_user_id', HANA).throwOnError();
      for (const disabled of [true, false]) {
        await setDisabled(disabled);
        for (let minute = 0; minute < 2; minute++) await service.functions.invoke('late-notices');
      }
      expect(await noticesOf('sofia')).toEqual([
        'Hana Wells is unavailable',
        'Hana Wells is available again',
      ]);
      expect(await noticesOf('maya')).toEqual([]);
    },
  );

  test('schedulers hear of the gap also when whoever is deactivated never had the role', async () => {
    await setShifts({ bubble_id: 'a', type: 'RN', provider: HANA });
    const setDisabled = (disabled: boolean) =>
      service.from('users').update({ disabled }).eq('bubble_user_id', HANA).throwOnError();
    await setDisabled(true);
    for (let minute = 0; minute < 2; minute++) await service.functions.invoke('late-notices');
    await setDisabled(false);
    expect(await noticesOf('sofia')).toEqual(['Hana Wells is unavailable']);
  });

  test('schedulers hear of each of two people with one name, and only what lasts', async () => {
    await setShifts({ bubble_id: 'of-maya', provider: MAYA }, { bubble_id: 'of-hana', provider: HANA });
    const sofia = await backend.signedIn('sofia@sentrova.test');
    const change = (person: string, fields: object) =>
      service.from('users').update(fields).eq('bubble_user_id', person).throwOnError();
    const told = async () => {
      for (let minute = 0; minute < 2; minute++) await service.functions.invoke('late-notices');
      const { data } = await sofia
        .from('app_notifications')
        .select('title, data')
        .gt('created_at', began)
        .throwOnError();
      began = new Date().toISOString();
      return data.map(({ title, data: { shiftId } }) => `${title}: ${shiftId}`);
    };
    await change(MAYA, { full_name: 'Hana Wells' });
    for (const person of [MAYA, HANA]) await change(person, { disabled: true });
    await change(HANA, { disabled: false });
    expect(await told()).toEqual(['Hana Wells is unavailable: of-maya']);
    for (const disabled of [false, true]) await change(MAYA, { disabled });
    expect(await told()).toEqual([]);
    await change(MAYA, { disabled: false, full_name: 'Maya Torres' });
    expect(await told()).toEqual(['Maya Torres is available again: of-maya']);

    // Hana's shift goes to Grace before schedulers are told that Hana is unavailable.
    await change(HANA, { disabled: true });
    await updateShift('of-hana', { providerId: GRACE });
    await change(HANA, { disabled: false });
    expect(await told()).toEqual([]);
  });

  test('nobody but the server says when a shift was changed', async () => {
    const { a } = await setShifts({ bubble_id: 'a', provider: MAYA });
    const maya = await backend.signedIn('maya@sentrova.test');
    await maya.from('shifts').update({ modified_date: '2020-01-01' }).eq('id', a!).throwOnError();
    expect((await readShift('a')).modified_date > began).toBe(true);
  });
});

describe('a new event', () => {
  const fair = () => ({ eventName: ' Harbor Fair ', startDate: inHours(100), endDate: inHours(110) });
  const evening = { shiftType: 'EMT', startDate: inHours(101), endDate: inHours(109) };

  test('comes once with its tents, shifts and project, however often it is sent', async () => {
    const { data: venue } = await service.from('venues').select().limit(1).single().throwOnError();
    const { data: project } = await service.from('projects').select().limit(1).single().throwOnError();
    const id = newLocalId('event');
    const event = { ...fair(), venueId: venue.bubble_id, projectId: project.bubble_id };
    const [first, again] = await Promise.all([1, 2].map(() => createEvent(id, event, [evening, evening])));
    expect(first).toEqual({ eventId: id, shiftIds: [expect.any(String), expect.any(String)] });
    expect(again).toEqual(first);
    // An event that is already there is returned, even if its project is gone by now.
    expect(await createEvent(id, { ...event, projectId: 'gone' }, [evening])).toEqual(first);
    const { data: stored } = await service.from('events').select().eq('bubble_id', id).single();
    expect(stored).toMatchObject({
      event_name: 'Harbor Fair',
      time_zone: venue.time_zone,
      project_id: project.id,
      project_label: project.project_name,
    });
    const { data: tents } = await service.from('medical_facilities').select('facility_name').eq('event', id);
    expect(tents!.map(({ facility_name }) => facility_name).sort()).toEqual([
      'Field Response',
      'Medical Aid Station',
    ]);
    await expect(deleteEvent(id)).rejects.toThrow('This event still has shifts.');
  });

  test('leaves nothing behind when a part of it is wrong', async () => {
    const id = newLocalId('event');
    const make = (event: object, ...shifts: (typeof evening)[]) =>
      createEvent(id, { ...fair(), ...event }, shifts);
    await expect(make({ eventName: ' ' })).rejects.toThrow('Enter a name for the event.');
    await expect(make({ endDate: inHours(99) })).rejects.toThrow('must end after it begins');
    await expect(make({}, { ...evening, endDate: inHours(100) })).rejects.toThrow('Each shift must end');
    await expect(make({ projectId: 'gone' })).rejects.toThrow('This project no longer exists.');
    const moved = { timeZone: 'America/New_York', enteredIn: 'America/Chicago' };
    await expect(make(moved)).rejects.toThrow('time zone has changed');
    expect((await service.from('events').select().eq('bubble_id', id)).data).toEqual([]);
    await make({});
    const chart = { patient_record: 'Ash Bell', reference_event: id };
    await service.from('charts').insert(chart).throwOnError();
    await expect(deleteEvent(id)).rejects.toThrow('This event has patient, call or equipment records');
    await service.from('charts').delete().eq('reference_event', id).throwOnError();
    const hours = service.from('timesheets');
    await hours.insert({ bubble_id: id, linked_event: id, status: 'Rejected' }).throwOnError();
    await expect(deleteEvent(id)).rejects.toThrow("or hours, and can't be deleted.");
    await hours.update({ status: 'Discarded' }).eq('bubble_id', id).throwOnError();
    loseAnswer('events', 1, 'DELETE');
    await deleteEvent(id);
    expect((await service.from('events').select().eq('bubble_id', id)).data).toEqual([]);
    await expect(deleteEvent(id)).rejects.toThrow('no longer exists');
  });

  test('grows for a shift, and keeps who changed it', async () => {
    const id = newLocalId('event');
    await createEvent(id, fair());
    const end_date = inHours(200);
    expect(await applyEventExtension(id, { end_date })).toBe(true);
    // An earlier end than the event has by now doesn't shorten it.
    expect(await applyEventExtension(id, { end_date: inHours(150) })).toBe(true);
    await expect(changeEventSettings(id, { end_date: inHours(1) })).rejects.toThrow('must end after');
    await expect(changeEventSettings(id, { created_by: HANA })).rejects.toThrow("can't be changed here");
    const [change, ...others] = await eventSettingsAudit(id).load();
    expect(change).toMatchObject({ field: 'end_date', actor_name: 'Sofia Marsh' });
    expect([Date.parse(change!.new_value as string), others]).toEqual([Date.parse(end_date), []]);
    await signIn('maya@sentrova.test');
    jest.spyOn(console, 'warn').mockImplementation();
    expect(await applyEventExtension(id, { end_date: inHours(300) })).toBe(false);
  });
});

test('providers schedule nobody', async () => {
  const { a } = await setShifts({ bubble_id: 'a' });
  const maya = await backend.signedIn('maya@sentrova.test');
  const answers = await Promise.all([
    maya.rpc('rpc_shift_update_with_audit', { p_id: a, p_changes: { provider: MAYA } }),
    maya.rpc('rpc_shift_delete_with_audit', { p_id: a }),
    maya.rpc('create_event_with_shifts', { p_event: { bubble_id: 'local_event_1' } }),
    maya.from('shifts').insert({ bubble_id: 'mine', event: 'fair', provider: MAYA }),
  ]);
  expect(answers.map(({ error }) => error?.code)).toEqual(['42501', '42501', '42501', '42501']);
});
