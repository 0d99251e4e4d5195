/** @jest-environment ./src/testing/withBackend.ts */
import { act, fireEvent, screen, waitFor } from '@testing-library/react-native';

import { getUnreadAppNotificationCount, type AppNotification } from '@/api/notifications/appNotifications';
import { queries } from '@/services/data/reads';
import { backend, signIn } from '@/testing/backend';
import { renderInApp } from '@/testing/render';

import { AppNotificationItem } from './AppNotificationItem';
import { formatTimestamp, getNotificationIcon } from './notificationLooks';
import { NotificationsPanel } from './NotificationsPanel';

jest.mock('@/contexts/session/AuthProvider', () => ({
  useAuth: () => ({ user: { chatToken: 'token', chatUserId: 'me' } }),
}));

const service = backend.serviceClient();
const count = jest.fn();
const press = jest.fn();
let me: string;

const panel = (visible = true) => (
  <NotificationsPanel
    visible={visible}
    onClose={() => {}}
    onUnreadCountChange={count}
    onAppNotificationPress={press}
  />
);

beforeAll(async () => {
  me = await signIn('maya@sentrova.test');
});
beforeEach(async () => {
  jest.clearAllMocks();
  queries.clear();
  jest.spyOn(console, 'log').mockImplementation();
  await service.from('app_notifications').delete().neq('title', '');
  const notice = (category: string, title: string, data: object = {}) => ({
    user_id: me,
    category,
    title,
    body: '',
    data,
  });
  await service
    .from('app_notifications')
    .insert([
      notice('chat', 'Owen Reid', { type: 'chat_message', threadType: 'dm' }),
      notice('admin', 'Pending SMS in ops'),
      notice('shift', 'New shift'),
      notice('admin', 'CAD Sync finished'),
    ]);
});

/** Opens the panel, and waits until it takes taps. */
async function openPanel() {
  const drawn = await renderInApp(panel());
  await waitFor(() => expect(screen.getByTestId('revealed')).toHaveStyle({ pointerEvents: 'auto' }));
  return drawn;
}

const tabs = () => ['All', /^Messages/, /^Alerts/].map((name) => screen.getByText(name).props.children);

test('lists what is new, marks what is tapped and hands it over', async () => {
  const { rerender } = await openPanel();
  await screen.findByText('Owen Reid');
  expect(screen.queryByText('CAD Sync finished')).toBeNull();
  expect(tabs()).toEqual(['All', 'Messages (2)', 'Alerts (1)']);
  expect(count).toHaveBeenLastCalledWith(3);

  fireEvent.press(screen.getByText('Owen Reid'));
  expect(press).toHaveBeenCalledWith(
    expect.objectContaining({ title: 'Owen Reid', data: { type: 'chat_message', threadType: 'dm' } }),
  );
  await waitFor(() => expect(count).toHaveBeenLastCalledWith(2));
  expect(tabs()).toEqual(['All', 'Messages (1)', 'Alerts (1)']);
  await waitFor(async () => expect(await getUnreadAppNotificationCount()).toBe(2));

  fireEvent.press(screen.getByText('Alerts (1)'));
  expect(screen.queryByText('Owen Reid')).toBeNull();
  rerender(panel(false));
  rerender(panel());
  expect(screen.getByText('New shift')).toBeOnTheScreen();
  expect(screen.queryByText('Owen Reid')).toBeNull();
});

test('marks all as read, and takes it back when the server refuses', async () => {
  const log = jest.spyOn(console, 'error').mockImplementation();
  await openPanel();
  await screen.findByText('Owen Reid');
  await backend.fault({ kind: 'fail', path: '/rest/v1/app_notifications', method: 'PATCH', delayMs: 500 });
  fireEvent.press(screen.getByText('Mark all read'));
  await waitFor(() => expect(count).toHaveBeenLastCalledWith(0));
  expect(screen.queryByText('Mark all read')).toBeNull();
  await waitFor(() => expect(count).toHaveBeenLastCalledWith(3));
  expect(log).toHaveBeenCalledWith('[AppNotifications] Mark all read error:', expect.anything());

  await act(async () => fireEvent.press(screen.getByText('Mark all read')));
  await waitFor(async () => {
    const { data } = await service.from('app_notifications').select('title').eq('read', false);
    expect(data).toEqual([]);
  });
});

test('a list that did not load says so and loads when asked again', async () => {
  jest.spyOn(console, 'error').mockImplementation();
  await backend.fault({ kind: 'refuse', path: '/rest/v1/app_notifications', times: null });
  await openPanel();
  const again = await screen.findByRole('button', { name: 'Try again' });
  await backend.liftFaults();
  fireEvent.press(again);
  await screen.findByText('Owen Reid');
});

test.each([
  [-5, 'now'],
  [59, '59m'],
  [60, '1h'],
  [24 * 60 - 1, '23h'],
  [7 * 24 * 60 - 1, '6d'],
  [7 * 24 * 60, 'Mar 5'],
])('what came %i minutes ago is dated %s', (minutes, age) => {
  const now = new Date(2026, 2, 12, 12).getTime();
  expect(formatTimestamp(new Date(now - minutes * 60_000).toISOString(), now)).toBe(age);
});

test('what stays on the screen goes on ageing', async () => {
  jest.useFakeTimers();
  const created_at = new Date(Date.now() - 15 * 60_000).toISOString();
  const notification = { title: 'New shift', category: 'shift', data: {}, created_at } as AppNotification;
  await renderInApp(<AppNotificationItem notification={notification} onPress={press} />);
  expect(screen.getByText('15m')).toBeOnTheScreen();
  act(() => jest.advanceTimersByTime(18 * 60_000));
  expect(screen.getByText('33m')).toBeOnTheScreen();
  jest.useRealTimers();
});

test.each<[string, AppNotification['data'], string]>([
  ['admin', { type: 'sms_routing' }, '#'],
  ['chat', { threadType: 'chart' }, 'medkit'],
  ['chat', { threadType: 'channel', threadIcon: 'flag' }, 'flag'],
  ['chat', { threadType: 'channel', threadIcon: 'https://pictures.test/1.png' }, 'megaphone'],
  ['chat', { threadType: 'event' }, 'calendar'],
  ['feed', {}, 'image'],
  ['new category', {}, 'notifications'],
])('%s with %j has the icon %s', (category, data, icon) => {
  expect(getNotificationIcon({ category, data, title: '' } as AppNotification)).toBe(icon);
});
