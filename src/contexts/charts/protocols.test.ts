/** @jest-environment ./src/testing/withBackend.ts */
import AsyncStorage from '@react-native-async-storage/async-storage';
import { waitFor } from '@testing-library/react-native';

import { backend, signIn } from '@/testing/backend';
import { MAYA } from '@/testing/people';

import { beginProtocol, endProtocol, leaveProtocol, logStep, recordings } from './protocols';

/**
 * Serves the test itself, to pick a chart and to read back what has arrived. The protocol goes
 * through the app's own functions.
 */
const service = backend.serviceClient();

test('a protocol that ran without a network reaches the chart after a restart, whole and once', async () => {
  jest.spyOn(console, 'warn').mockImplementation();
  const maya = await signIn('maya@sentrova.test');
  const { data: chart } = await service
    .from('charts')
    .select('id')
    .contains('patient_care_team', [MAYA])
    .eq('chart_status', 'in_progress')
    .limit(1)
    .single()
    .throwOnError();
  const leave = recordings.follow(maya);
  // Has to come before beginProtocol, which tries to send at once.
  await backend.fault({ kind: 'fail', path: '/rest/v1/', times: null });

  const id = beginProtocol(chart!.id, 'cardiac_arrest');
  // Four steps a minute apart, from 14:00 to 14:03 UTC, so a lost, doubled or swapped step shows
  // in the comparison.
  const steps = ['cpr_started', 'epi_given', 'shock_delivered', 'rosc'].map((type, index) => ({
    type,
    timestamp: new Date(Date.UTC(2026, 5, 6, 14, index)).toISOString(),
    elapsedSeconds: index * 60,
  }));
  steps.forEach((step) => logStep(id, step));
  // 'kept' means that the end stays in the recording for later. A refusal would have taken it off
  // again, as the protocol is still open.
  expect(await endProtocol(id, 'Compressions, one dose, one shock.')).toBe('kept');
  leaveProtocol(id);
  leave();
  await backend.liftFaults();

  const leaveAgain = recordings.follow(maya);
  const read = async () => {
    const { data } = await service
      .from('protocol_sessions')
      .select('*, charts (treatment_notes)')
      .eq('id', id);
    return data![0];
  };
  // The end is sent after the start and all steps, so a session with ended_at should be whole.
  await waitFor(async () => expect((await read())?.ended_at).toBeTruthy(), { timeout: 10_000 });
  const session = await read();
  expect(session.events).toEqual(steps);
  expect(session.charts.treatment_notes.match(/Compressions, one dose/g)).toHaveLength(1);
  // The recording is dropped only once the server has answered the end, so it can outlast the
  // moment when ended_at shows.
  await waitFor(async () =>
    expect(await AsyncStorage.getAllKeys()).not.toContainEqual(expect.stringMatching(id)),
  );
  leaveAgain();
});
