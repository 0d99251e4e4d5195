import { act, fireEvent, renderHook, screen, waitFor } from '@testing-library/react-native';
import { AppState, Text, type AppStateStatus } from 'react-native';

import { useBlockAutoReload } from '../contexts/useBlockAutoReload';
import { blockAutoReload } from '../services/autoReload';
import { downloadUpdate, isUpdateAvailable, reloadApp } from '../services/device/appUpdates';
import { renderInApp } from '../testing/render';
import { UpdateBanner } from './UpdateBanner';

jest.mock('../services/device/appUpdates');
jest.mock('../lib/state/afterStart', () => ({
  afterStart(check: () => void) {
    check();
    return () => {};
  },
}));
const available = jest.mocked(isUpdateAvailable);
const reload = jest.mocked(reloadApp);

let now: number;
let tellAppState: (state: AppStateStatus) => void;

beforeEach(() => {
  now = Date.parse('2026-05-01T12:00:00Z');
  jest.spyOn(Date, 'now').mockImplementation(() => now);
  jest.spyOn(AppState, 'addEventListener').mockImplementation((_type, listener) => {
    tellAppState = listener as typeof tellAppState;
    return { remove: () => {} };
  });
  available.mockReset().mockResolvedValue(false);
  reload.mockReset().mockResolvedValue();
  jest.mocked(downloadUpdate).mockReset().mockResolvedValue();
});

/** The first check finds nothing; from then on there is an update. */
async function openApp() {
  await renderInApp(
    <>
      <UpdateBanner />
      <Text>the app</Text>
    </>,
  );
  await waitFor(() => expect(available).toHaveBeenCalledTimes(1));
  available.mockResolvedValue(true);
}

async function comeBackAfter(seconds: number) {
  await act(async () => {
    tellAppState('background');
    now += seconds * 1000;
    tellAppState('active');
  });
}

const isOffered = () => screen.queryByText('Update available') !== null;

test.each([
  { away: 5, unsaved: 0, outcome: 'offered' },
  { away: 179, unsaved: 0, outcome: 'offered' },
  { away: 180, unsaved: 0, outcome: 'reloaded' },
  { away: 180, unsaved: 1, outcome: 'offered' },
  { away: 600, unsaved: 2, outcome: 'offered' },
])('after $away s away with $unsaved screens of unsaved work an update is $outcome', async (row) => {
  await openApp();
  const releases = Array.from({ length: row.unsaved }, blockAutoReload);
  await comeBackAfter(row.away);
  expect({ offered: isOffered(), reloaded: reload.mock.calls.length > 0 }).toEqual({
    offered: row.outcome === 'offered',
    reloaded: row.outcome === 'reloaded',
  });
  releases.forEach((release) => release());
});

test('every screen with unsaved work holds back the reload until it closes or has saved', async () => {
  await openApp();
  const chart = renderHook(({ unsaved }: { unsaved: boolean }) => useBlockAutoReload(unsaved), {
    initialProps: { unsaved: true },
  });
  const intake = renderHook(() => useBlockAutoReload());
  intake.unmount();
  await comeBackAfter(200);
  expect(reload).not.toHaveBeenCalled();

  chart.rerender({ unsaved: false });
  await comeBackAfter(200);
  expect(reload).toHaveBeenCalledTimes(1);
});

test('a short interruption checks at most once a minute', async () => {
  await openApp();
  const interrupt = () => act(async () => tellAppState('active'));
  now += 59_000;
  await interrupt();
  expect(available).toHaveBeenCalledTimes(1);
  now += 1_000;
  await interrupt();
  expect(isOffered()).toBe(true);
});

test('an update that fails to start can be tried again, and one that was closed is not offered again', async () => {
  await openApp();
  await comeBackAfter(10);
  reload.mockRejectedValueOnce(new Error('no room'));
  fireEvent.press(screen.getByRole('button', { name: 'Update Now' }));
  await screen.findByRole('button', { name: 'Update Now', disabled: false });

  fireEvent.press(screen.getByRole('button', { name: 'Close' }));
  await waitFor(() => expect(isOffered()).toBe(false));
  await comeBackAfter(10);
  expect(isOffered()).toBe(false);
});
