import type { NotificationPayload } from '@/lib/notifications/notificationPayload';
import { navigationRef } from '@/services/navigation';

import { leadsNowhere, participationLookup, routeNotification, type RoutingOptions } from './routing';

const mockRoutes = [{ key: 'Main' }];
jest.mock('@/services/navigation', () => ({
  navigationRef: {
    isReady: jest.fn(() => true),
    dispatch: jest.fn(),
    getRootState: () => ({ routes: mockRoutes }),
  },
}));

type Navigate = (action: { payload: { name: string; params?: object } }) => void;
const dispatch = jest.mocked(navigationRef.dispatch as unknown as Navigate);
beforeEach(() => dispatch.mockClear());

/** The screens that were opened, with their parameters. */
const opened = () =>
  dispatch.mock.calls.map(([action]) => {
    const { name, params } = action.payload;
    return params ? [name, params] : [name];
  });

const chat = { category: 'chat' };
const shift = { category: 'shift' };
const NOWHERE: unknown[] = [];
const DASHBOARD = ['DashboardTab'];
const chatWith = (conversation: string) => [
  'ChartDetail',
  { chartId: 'c', initialTab: 'chat', conversation },
];
const CARE_TEAM = chatWith('chart');
const GUARDIAN = chatWith('chart_guardian');

test.each<[NotificationPayload, RoutingOptions, unknown[]]>([
  // Texts, of which not everybody sees every channel
  [
    { type: 'sms_inbound', channelTag: 'ops', fromNumber: '+1' },
    {},
    ['SmsThread', { channelTag: 'ops', phoneNumber: '+1' }],
  ],
  [
    { type: 'sms_reminder', channelTag: 'ops', fromNumber: '+1', phoneNumber: '+2' },
    chat,
    ['SmsThread', { channelTag: 'ops', phoneNumber: '+2' }],
  ],
  [
    { type: 'sms_inbound', channelTag: 'ops', fromNumber: '+1' },
    { isSmsChannelVisible: (tag) => tag !== 'ops' },
    NOWHERE,
  ],
  [{ type: 'sms_inbound', channelTag: 'ops' }, {}, NOWHERE],
  [
    { type: 'sms_inbound', channelTag: 'pending', fromNumber: '+1' },
    { isSmsChannelVisible: () => false },
    ['SmsInbox', { showsPending: true }],
  ],
  [
    { type: 'sms_callout', channelTag: 'ops', fromNumber: '+1' },
    {},
    ['SmsThread', { channelTag: 'ops', phoneNumber: '+1' }],
  ],
  [{ type: 'sms_escalation', channelTag: 'ops' }, {}, DASHBOARD],
  // Charts
  [{ type: 'chart_chat', chartId: 'c' }, {}, CARE_TEAM],
  [{ type: 'chart_chat', chartId: 'c', threadType: 'chart_guardian' }, {}, GUARDIAN],
  [{ type: 'chart_chat' }, {}, NOWHERE],
  [{ type: 'chart_review', chartId: 'c' }, {}, ['ChartDetail', { chartId: 'c' }]],
  [{ type: 'guardian_thread_message', chartId: 'c' }, {}, GUARDIAN],
  [
    { type: 'guardian_auth_completed', chartId: 'c' },
    {},
    ['ChartDetail', { chartId: 'c', initialTab: 'actions' }],
  ],
  [{ type: 'guardian_call_incoming' }, {}, DASHBOARD],
  // Chat
  [
    { type: 'chat_message', threadId: 't' },
    {},
    ['Conversation', { threadId: 't', threadName: 'Chat', threadType: 'dm' }],
  ],
  [
    {
      type: 'chat_message',
      threadId: 't',
      threadName: 'ops',
      threadType: 'channel',
      threadIcon: 'flag',
      messageId: 'm',
    },
    {},
    [
      'Conversation',
      { threadId: 't', threadName: 'ops', threadType: 'channel', icon: 'flag', initialMessageId: 'm' },
    ],
  ],
  [{ threadId: 't', threadType: 'chart', chartId: 'c' }, chat, CARE_TEAM],
  [{ threadId: 't', threadType: 'chart_guardian', chartId: 'c' }, chat, GUARDIAN],
  [
    { type: 'reaction', threadId: 't' },
    chat,
    ['Conversation', { threadId: 't', threadName: 'Chat', threadType: 'dm' }],
  ],
  [
    { type: 'reaction', threadId: 't' },
    {},
    ['Conversation', { threadId: 't', threadName: 'Chat', threadType: 'dm' }],
  ],
  [{}, chat, ['ChatTab']],
  // Shifts
  [{ type: 'shift_digest' }, shift, ['ShiftsTab', { initialCategory: 'open_shifts' }]],
  [{ type: 'shift_digest' }, {}, ['ShiftsTab', { initialCategory: 'open_shifts' }]],
  [{ type: 'shift_assigned', shiftId: 's' }, shift, ['EventPage', { shiftId: 's' }]],
  [{ type: 'shift_assigned', shiftId: 's' }, {}, ['EventPage', { shiftId: 's' }]],
  [{ type: 'shift_changed', shiftId: 's' }, {}, ['EventPage', { shiftId: 's' }]],
  [{ type: 'shift_removed' }, {}, ['ShiftsTab']],
  [{ type: 'shift_provider_left', shiftId: 's' }, shift, ['AdminShiftDetail', { shiftId: 's' }]],
  [
    { type: 'interview', candidateId: 'c' },
    { category: 'admin' },
    ['RecruitmentCandidateDetail', { candidateId: 'c' }],
  ],
  [{ type: 'bid_declined', shiftId: 's' }, shift, ['ShiftsTab', { initialCategory: 'my_responses' }]],
  [{ type: 'bid_rescheduled', shiftId: 's' }, shift, DASHBOARD],
  [{ type: 'shift', subtype: 'shift_request', shiftId: 's' }, {}, ['PendingApprovals']],
  [{ type: 'shift', subtype: 'shift_arrival_reminder', shiftId: 's' }, {}, ['EventPage', { shiftId: 's' }]],
  [
    { type: 'shift', subtype: 'shift_nudge', shiftId: 's', eventName: 'Fair' },
    shift,
    ['ShiftStillOnPrompt', { shiftId: 's', eventName: 'Fair' }],
  ],
  [{ type: 'shift', subtype: 'shift_nudge', shiftId: 's' }, {}, ['EventPage', { shiftId: 's' }]],
  [{ type: 'shift', subtype: 'shift_auto_closed', shiftId: 's' }, {}, ['MyTimesheets']],
  [{ type: 'shift', subtype: 'timesheet_rejected' }, {}, ['ShiftsTab']],
  [{ type: 'shift', subtype: 'timesheet_rejected', entryId: 'e' }, {}, ['TimesheetDetail', { entryId: 'e' }]],
  [{ subtype: 'timesheet_updated', entryId: 'e' }, shift, ['TimesheetDetail', { entryId: 'e' }]],
  [
    { type: 'shift_rollover', rolloverId: 'r', nextShiftId: 'n' },
    {},
    ['ShiftRolloverConfirm', { rolloverId: 'r', prevShiftId: '', nextShiftId: 'n' }],
  ],
  [{ type: 'shift_rollover', rolloverId: 'r' }, {}, ['ShiftsTab']],
  [{ type: 'shift_rollover_auto_closed', shiftId: 's' }, shift, NOWHERE],
  [{ screen: 'EventPage', shiftId: 's' }, { category: 'announcement' }, ['EventPage', { shiftId: 's' }]],
  [{ screen: 'EventPage' }, { category: 'travel' }, ['MyTravel']],
  // The rest
  [{ type: 'new_uniform_order', orderId: 'o' }, {}, ['UniformOrderDetail', { orderId: 'o' }]],
  [{ type: 'new_uniform_order' }, {}, ['UniformOrderList', { section: 'new' }]],
  [
    { type: 'ops_task', eventId: 'e', eventName: 'Fair' },
    {},
    ['OpsTaskQueue', { eventId: 'e', eventName: 'Fair' }],
  ],
  [{ type: 'ops_task', eventId: 'e' }, {}, NOWHERE],
  [{ type: 'incoming_call' }, {}, NOWHERE],
  [{ type: 'certification' }, {}, ['Profile', { initialTab: 'training' }]],
  [{ type: 'travel_booked' }, {}, ['MyTravel']],
  [{ type: 'travel_lodging_assigned' }, {}, ['MyTravel']],
  [{ type: 'travel_pickup_driver_assigned' }, { category: 'travel' }, ['MyPickups']],
  [{ type: 'load_driver_changed' }, { category: 'travel' }, ['MyBols']],
  [{ type: 'feed', subtype: 'pending_post' }, {}, DASHBOARD],
  [{ type: 'something new' }, {}, DASHBOARD],
])('%j with %j opens %j', (payload, options, target) => {
  routeNotification(payload, options);
  expect(opened()).toEqual(target.length > 0 ? [target] : []);
});

test('a post that awaits review is shown where the screen can', () => {
  const onFeedReview = jest.fn();
  routeNotification({ subtype: 'pending_post' }, { category: 'feed', onFeedReview });
  expect(onFeedReview).toHaveBeenCalledTimes(1);
  expect(dispatch).not.toHaveBeenCalled();
});

test.each([
  [
    'the open survey',
    'c1',
    async () => survey,
    ['AARSurvey', { campaignId: 'c1', participantId: 'p', eventName: 'Fair' }],
  ],
  ['another survey', 'c2', async () => survey, DASHBOARD],
  ['a survey that has ended', 'c1', async () => null, DASHBOARD],
  ['a survey that nobody can look up', 'c1', () => Promise.reject(new Error('offline')), DASHBOARD],
])('%s', async (_, campaign_id, fetch, target) => {
  jest.spyOn(participationLookup, 'fetch').mockImplementation(fetch);
  routeNotification({ type: 'aar', campaign_id });
  await new Promise(setImmediate);
  expect(opened()).toEqual([target]);
});

const survey = { id: 'p', campaign_id: 'c1', campaign: { event_name: 'Fair' } };

test('who has gone on while a survey is looked up stays there', async () => {
  jest.spyOn(participationLookup, 'fetch').mockResolvedValue(survey);
  routeNotification({ type: 'aar' });
  mockRoutes.push({ key: 'Report' });
  await new Promise(setImmediate);
  mockRoutes.pop();
  expect(opened()).toEqual([]);
});

test('nothing opens while there are no screens', () => {
  jest.mocked(navigationRef.isReady).mockReturnValueOnce(false);
  routeNotification({ type: 'certification' });
  expect(dispatch).not.toHaveBeenCalled();
});

test('a notice that no screen tells more about is known', () => {
  expect(leadsNowhere({ type: 'announcement' }, { category: 'announcement' })).toBe(true);
  expect(leadsNowhere({ type: 'chart_chat' }, chat)).toBe(true);
  expect(leadsNowhere({ type: 'announcement', screen: 'EventPage', shiftId: 's' })).toBe(false);
  expect(dispatch).not.toHaveBeenCalled();
});
