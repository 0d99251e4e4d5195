/** @jest-environment ./src/testing/withBackend.ts */
import { NavigationContainer } from '@react-navigation/native';
import { createNativeStackNavigator } from '@react-navigation/native-stack';
import { act, fireEvent, render, screen, waitFor } from '@testing-library/react-native';
import { useLayoutEffect } from 'react';
import { Text } from 'react-native';

import { unchartedOf } from '@/api/charts/uncharted';
import { loadCachedActiveShift } from '@/api/shifts/cache';
import { randomUuid } from '@/lib/randomUuid';
import { formatDateTime24WithTz } from '@/lib/time/time24';
import { navigationRef } from '@/services/navigation';
import { drafts } from '@/services/unsent/drafts';
import { backend, signIn } from '@/testing/backend';
import { inHours } from '@/testing/inHours';
import { loseSignalAfter } from '@/testing/lostAnswer';
import { openScreen } from '@/testing/openScreen';
import { MAYA } from '@/testing/people';
import { pressOnceThere as press } from '@/testing/press';
import { setShifts } from '@/testing/shifts';

import { useFastTrackForm } from './fastTrack/useFastTrackForm';

test('a blank chart that got no answer is kept for later, and exists once', async () => {
  const charts = () => backend.serviceClient().from('charts');
  const { data: event } = await backend
    .serviceClient()
    .from('events')
    .select('bubble_id')
    .limit(1)
    .single()
    .throwOnError();
  const before = await charts().select('id').eq('incident_type', 'Unknown').throwOnError();
  const open = () =>
    openScreen('elena@sentrova.test', 'CreatePatientWizard', { eventId: event.bubble_id as string });
  await open();
  const comeBack = loseSignalAfter('charts');
  await press('Skip Triage');
  await press('Continue');
  await screen.findByText(/^The chart may already exist/, {}, { timeout: 30_000 });
  await press('OK');
  act(() => navigationRef.goBack());
  await press('Keep for later');
  comeBack();
  screen.unmount();

  await open();
  await press('Continue');
  await press('Skip Triage');
  await press('Continue');
  await waitFor(() => expect(navigationRef.getCurrentRoute()?.name).toBe('ChartDetail'), { timeout: 15_000 });
  const after = await charts().select('id').eq('incident_type', 'Unknown').throwOnError();
  expect(after.data).toHaveLength(before.data!.length + 1);
});

const LAST_NIGHT = inHours(-20);
const ENTERED = inHours(-3);
const SENT = inHours(-2);
const PATIENT = { firstName: 'Ida', patientType: 'sick', chiefComplaint: 'Migraine' };
const FAST_TRACK = { form: { ...PATIENT, interventions: [] } };
const FULL_CHART = { data: PATIENT, step: 4 };
const MISSED = { form: { ...FAST_TRACK.form, seenAt: LAST_NIGHT }, opener: { seenAround: ENTERED } };

test.each([
  ['was seen when they were entered', FAST_TRACK, { clock_in: inHours(-4) }, ENTERED, 'south'],
  ['was seen when they were entered, also in the full chart', FULL_CHART, {}, ENTERED, null],
  ['was in no tent of a shift that began later', FAST_TRACK, { clock_in: inHours(-1) }, ENTERED, null],
  ['was in no tent of tomorrow, if they were missed', MISSED, { at: 20 }, LAST_NIGHT, null],
  [
    'keeps the time of a chart that may be there',
    { ...FAST_TRACK, mayBeThere: true, sentAt: SENT },
    { clock_in: inHours(-4) },
    SENT,
    'south',
  ],
])('a patient who was kept for later %s', async (_name, entered, shift, seenAt, tent) => {
  const bubbleId = randomUuid();
  await setShifts({ bubble_id: bubbleId, at: -4, provider: MAYA, assigned_facility: 'south', ...shift });
  const chartId = randomUuid();
  const opener = { eventId: 'fair', ...('opener' in entered && entered.opener) };
  const [form, route] =
    'data' in entered
      ? (['intake', 'CreatePatientWizard'] as const)
      : (['fast-track', 'FastTrackQuickEntry'] as const);
  const draft = { chartId, startedAt: ENTERED, ...entered };
  const maya = await signIn('maya@sentrova.test');
  await drafts.keep(unchartedOf(form, opener) + chartId, JSON.stringify(draft), maya);

  await openScreen('maya@sentrova.test', route, { ...opener, continues: chartId });
  await waitFor(async () => expect((await loadCachedActiveShift())?.shiftId).toBe(bubbleId));
  await screen.findByText('Migraine');
  expect(screen.queryAllByText(formatDateTime24WithTz(seenAt))).toHaveLength(seenAt === SENT ? 0 : 1);
  await press('Create Chart');
  await waitFor(() => expect(navigationRef.getCurrentRoute()?.name).toBe('ChartDetail'), { timeout: 15_000 });
  const { data: chart } = await backend
    .serviceClient()
    .from('charts')
    .select('intake_time, treatment_facility')
    .eq('id', chartId)
    .single()
    .throwOnError();
  expect(new Date(chart.intake_time as string).toISOString()).toBe(seenAt);
  expect(chart.treatment_facility).toBe(tent);
});

test('a patient was seen when they were first entered, and leaves no draft however soon their chart is there', async () => {
  const Stack = createNativeStackNavigator();
  function Form() {
    const { form, change, finish } = useFastTrackForm();
    // The chart's answer comes at the moment when the last entry shows.
    useLayoutEffect(() => {
      if (form.notes) finish(() => {});
    });
    return (
      <>
        <Text onPress={() => change({ firstName: 'Ida' })}>First</Text>
        <Text onPress={() => change({ notes: 'Ice pack' })}>Last</Text>
      </>
    );
  }
  render(
    <NavigationContainer>
      <Stack.Navigator>
        <Stack.Screen name="Form" component={Form} />
      </Stack.Navigator>
    </NavigationContainer>,
  );
  const findDrafts = () => drafts.findAll(unchartedOf('fast-track'));

  const first = await screen.findByText('First');
  const later = Date.now() + 180_000;
  const clock = jest.spyOn(Date, 'now').mockReturnValue(later);
  fireEvent.press(first);
  clock.mockRestore();
  const startedAt = new Date(later).toISOString();
  await waitFor(async () => expect([...(await findDrafts()).values()]).toMatchObject([{ startedAt }]));
  const [key] = (await findDrafts()).keys();

  fireEvent.press(screen.getByText('Last'));
  screen.unmount();
  expect(await drafts.read(key!)).toBeNull();
});
