/** @jest-environment ./src/testing/withBackend.ts */
import { screen, waitFor } from '@testing-library/react-native';

import { createFieldChart, fieldChart, fieldChartById, type FieldChartRecord } from '@/api/crew/fieldChart';
import type { ActiveIncident } from '@/api/dispatch/activeIncident';
import { isKeptRight } from '@/services/data/followRead';
import { queries } from '@/services/data/reads';
import { backend, signIn } from '@/testing/backend';
import { MAYA } from '@/testing/people';
import { renderInApp } from '@/testing/render';
import { setShifts } from '@/testing/shifts';

import { knownFieldChart } from './patientOfCall';
import { PatientTransferScreen } from './PatientTransferScreen';

/**
 * Jest lifts jest.mock calls above the imports and lets their factories use outer variables only
 * if the name starts with "mock". The arrow function reads this one when useAuth is called, by
 * which time it is set.
 */
const mockMaya = { user: { userId: MAYA } };
jest.mock('@/contexts/session/AuthProvider', () => ({ useAuth: () => mockMaya }));

beforeAll(async () => {
  await signIn('maya@sentrova.test');
  await setShifts({ bubble_id: 'worked', at: -1, provider: MAYA });
});

const show = (incident: ActiveIncident, chart: FieldChartRecord) =>
  renderInApp(
    <PatientTransferScreen incident={incident} chart={chart} unitIdSearchable="CART 9" onClose={() => {}} />,
  );

/** Shows the transfer code of a new chart. */
async function showCode(incidentId: string) {
  const call = { eventId: 'fair', incidentId, unitIdSearchable: 'CART 9' };
  const chart = await createFieldChart({ ...call, userId: MAYA });
  // Puts the new chart into the cache under the name of the call's query. The screen loads that
  // query beside the one by chart id, and knownFieldChart is later checked for the same call.
  queries.setQueryData(fieldChart(call).name, chart);
  const incident = { id: incidentId, eventId: 'fair', incidentNum: 7 } as ActiveIncident;
  await show(incident, chart);
  await screen.findByLabelText('Patient transfer code');
  // Before the live connection stands, a change of the chart would go unnoticed.
  await waitFor(() => expect([fieldChartById(chart.id), fieldChart(call)].every(isKeptRight)).toBe(true));
  const charts = backend.serviceClient().from('charts');
  // throwOnError makes a refused update reject. Otherwise the test would wait for a change that
  // never took place.
  const change = (fields: object) => charts.update(fields).eq('id', chart.id).throwOnError();
  return { change, ofCall: { incident, unitIdSearchable: 'CART 9' } };
}

const seeNoCode = async (text: string) => {
  // Waiting for the text comes first. The queryBy lookups after it don't wait, so they mean
  // something only once the change has reached the screen.
  await screen.findByText(text, {}, { timeout: 5000 });
  expect(screen.queryByLabelText('Patient transfer code')).toBeNull();
  expect(screen.queryByText(/Present this QR code/)).toBeNull();
};

test('a code goes once a colleague has asked to delete its chart, and stays away when that is done', async () => {
  const { change } = await showCode('call');
  await change({ deletion_status: 'pending' });
  await seeNoCode('Chart marked for deletion');
  // The deletion notice already stands there from the first change, so it can't show that the
  // second has arrived. The new treatment notes can, since they appear in the summary below the
  // notice.
  await change({ deletion_status: 'approved', is_deleted: true, treatment_notes: 'Last word' });
  await seeNoCode('Last word');
});

test('a code goes once a tent has the patient, and the next one doesn’t get it without a network', async () => {
  const { change, ofCall } = await showCode('next');
  // Without this check, the null at the end would also pass if the phone had never known the
  // chart.
  expect(knownFieldChart(ofCall)).not.toBeNull();
  await change({ treatment_facility: 'tent' });
  await seeNoCode('Received at a tent');
  await waitFor(() => expect(knownFieldChart(ofCall)).toBeNull());
});
