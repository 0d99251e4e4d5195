/*
 * Checks two promises of the patient form: a repeated send keeps its chart ids while another
 * patient gets new ones, and the time at which a patient was met survives a restart. The form runs
 * with its real draft store, and the tests read the ids and the time from the arguments that
 * `onSubmit` receives. Navigation, alerts and the server clock are mocked.
 */
import { fireEvent, screen, waitFor } from '@testing-library/react-native';

import { patientDraftOf } from '@/api/charts/uncharted';
import type { ActiveIncident } from '@/api/dispatch/activeIncident';
import { showAlert } from '@/services/alert';
import { drafts } from '@/services/unsent/drafts';
import { renderInApp } from '@/testing/render';
import { pressOnceThere as press } from '@/testing/press';

import { CreatePatientModal } from './CreatePatientModal';

jest.mock('@react-navigation/native', () => ({
  ...jest.requireActual<object>('@react-navigation/native'),
  useNavigation: () => ({ isFocused: () => true, addListener: () => () => {} }),
}));
// Lets each leave go through at once, without a question.
jest.mock('@/components/forms/useLeaveGuard', () => ({ useLeaveGuard: () => (go: () => void) => go() }));
jest.mock('@/services/alert');
/**
 * Words stand in for times, so an expected value tells at which moment the clock was read.
 */
let mockNow = '';
jest.mock('@/services/serverClock', () => ({
  ...jest.requireActual<object>('@/services/serverClock'),
  serverNow: () => mockNow,
}));

test('a patient who is sent again has the same chart, and whoever is entered next has their own', async () => {
  const onSubmit = jest.fn().mockRejectedValue(new Error('no answer'));
  const call = { incident: { id: 'call' } as ActiveIncident, unitIdSearchable: 'CART 3' };
  const begun = { chart: null, known: [] };
  await renderInApp(
    <CreatePatientModal call={call} onClose={() => {}} findBegun={async () => begun} onSubmit={onSubmit} />,
  );
  // The third argument of `onSubmit` holds the ids.
  const charts = () => onSubmit.mock.calls.map(([, , ids]) => ids.chart as string);
  for (const [tries, name] of ['Milo', 'Milo', 'Ana'].entries()) {
    const field = await screen.findByLabelText('First Name');
    // Typing makes new ids even for an equal text, so the second "Milo" must leave the field alone
    // to count as the same patient.
    if (field.props.value !== name) fireEvent.changeText(field, name);
    await press('Create Patient');
    await waitFor(() => expect(onSubmit).toHaveBeenCalledTimes(tries + 1));
  }
  const [first, again, next] = charts();
  expect(again).toBe(first);
  expect(next).not.toBe(first);
});

test.each([
  ['could not be sent was met when "Create Patient" was first pressed', 'pressed'],
  ['was kept for later before that was met when the form was opened', 'opened'],
])('a patient who %s, also after a restart', async (_name, metAt) => {
  const onSubmit = jest.fn().mockResolvedValue(undefined);
  const findBegun = jest.fn().mockResolvedValue({ chart: null, known: [] });
  // The case's name serves as the call id too, which keeps the drafts of the two cases apart.
  const call = { incident: { id: metAt } as ActiveIncident, unitIdSearchable: 'CART 3' };
  const open = () =>
    renderInApp(
      <CreatePatientModal call={call} onClose={() => {}} findBegun={findBegun} onSubmit={onSubmit} />,
    );
  mockNow = 'opened';
  const { unmount } = await open();
  fireEvent.changeText(await screen.findByLabelText('Age'), '61');
  mockNow = 'pressed';
  if (metAt === 'pressed') {
    // The search for begun charts fails once, so this press fixes the time of the first try
    // without a chart being made.
    findBegun.mockRejectedValueOnce(new Error('no network'));
    await press('Create Patient');
    await waitFor(() => expect(showAlert).toHaveBeenCalled());
  }
  // The draft has to be stored before the form goes away, or the second opening would find nothing
  // to restore.
  await waitFor(async () => expect(await drafts.read(patientDraftOf(metAt))).toContain('61'));
  unmount();

  mockNow = 'later';
  await open();
  await waitFor(() => expect(screen.getByLabelText('Age').props.value).toBe('61'));
  // An edit after the restart brings new ids but must not move the time.
  fireEvent.changeText(screen.getByLabelText('Age'), '67');
  await press('Create Patient');
  await waitFor(() => expect(onSubmit).toHaveBeenCalled());
  // The fourth argument is the time of the first try. It must be "pressed" or "opened", never
  // "later", the time of the second opening.
  expect(onSubmit.mock.calls[0][3]).toBe(metAt);
});
