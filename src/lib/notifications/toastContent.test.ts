/*
 * Checks how a payload becomes a toast: its words, badge, initials, tier and the screen that a tap
 * opens. The payloads run through the real table of kinds, so a change to a kind's words or screen
 * can fail here. The summary after a pause and the initials have tests of their own.
 */
import type { NotificationPayload } from './notificationPayload';
import { buildResumeSummaryContent, buildToastContent, getInitials, type ToastContent } from './toastContent';

/**
 * Each of these emoji takes two UTF-16 units, so a cut by units would keep too few of them. With
 * 250 the text exceeds both limits, 100 for chat and 120 for texts from outside.
 */
const long = '🚑'.repeat(250);

// Each case holds a name, a payload and the part of the toast that matters to it. The guardian's
// case shows the fallback from the toast's own target to the kind's open, and the lodging case
// that an empty text stays empty. The last case has a type that the table lacks and gets the plain
// toast.
test.each<[string, NotificationPayload, Partial<ToastContent>]>([
  [
    'a direct message',
    {
      type: 'chat_message',
      senderName: 'Ann marie Lee',
      messageText: long,
      threadId: 't',
      threadType: 'dm',
      threadName: 'Ann',
    },
    {
      title: 'Ann marie Lee',
      body: `${'🚑'.repeat(100)}…`,
      iconValue: 'AM',
      badge: 'DM',
      tier: 'muted',
      navigateTo: { screen: 'Conversation', params: { threadId: 't', threadName: 'Ann', threadType: 'dm' } },
    },
  ],
  [
    "a message about a chart, from nobody, with a picture's empty text",
    {
      type: 'chat_message',
      senderName: '',
      messageText: '',
      threadType: 'chart',
      threadName: 'J.D.',
      chartId: 'c',
    },
    {
      title: 'Someone',
      body: 'Sent a message',
      iconValue: 'S',
      badge: 'J.D.',
      navigateTo: {
        screen: 'Conversation',
        params: { threadId: '', threadName: 'J.D.', threadType: 'chart', chartId: 'c' },
      },
    },
  ],
  [
    "a colleague's message to a guardian",
    {
      type: 'chat_message',
      senderName: 'Ann Lee',
      threadId: 't',
      threadType: 'chart_guardian',
      threadName: 'Guardian — Jo',
      chartId: 'c',
    },
    {
      title: 'Ann Lee to the guardian',
      navigateTo: {
        screen: 'ChartDetail',
        params: { chartId: 'c', initialTab: 'chat', conversation: 'chart_guardian' },
      },
    },
  ],
  [
    'a reaction',
    { type: 'reaction', senderName: 'Ann', threadId: 't', chartId: 'c' },
    {
      title: 'Ann reacted',
      body: '👍 to your message',
      navigateTo: {
        screen: 'Conversation',
        params: { threadId: 't', threadName: '', threadType: 'channel' },
      },
    },
  ],
  [
    'a text from outside',
    { type: 'sms_inbound', fromNumber: '+12125550103', channelTag: 'ops', messageText: long },
    {
      title: '+12125550103',
      body: `${'🚑'.repeat(120)}…`,
      badge: '#OPS',
      tier: 'attention',
      navigateTo: { screen: 'SmsThread', params: { channelTag: 'ops', phoneNumber: '+12125550103' } },
    },
  ],
  [
    'a call-out',
    { type: 'sms_callout' },
    { title: 'Shift Callout Detected', body: 'A shift callout was detected', tier: 'urgent' },
  ],
  [
    'a pickup to drive',
    { type: 'travel_pickup_driver_assigned' },
    { title: 'New airport pickup', navigateTo: { screen: 'MyPickups' } },
  ],
  [
    'lodging without a word',
    { type: 'travel_lodging_assigned', messageText: '' },
    { body: '', navigateTo: { screen: 'MyTravel' } },
  ],
  [
    'what the app has no words for',
    { type: 'new kind' },
    { title: 'Notification', body: '', navigateTo: { screen: 'DashboardTab' } },
  ],
])('%s', (_, payload, content) => {
  // Compares only the properties that a case lists, at every depth, so a case can leave out what
  // it isn't about.
  expect(buildToastContent(payload)).toMatchObject(content);
});

test.each([
  ['a channel without a name', { threadType: 'channel' }],
  ['a message whose title says whom it is for', { threadType: 'chart_guardian', threadName: 'Guardian' }],
])('%s has no badge', (_, thread) => {
  // The channel has no name to show, and the guardian's name is dropped because the title already
  // says "to the guardian".
  expect(buildToastContent({ type: 'chat_message', ...thread })).not.toHaveProperty('badge');
});

test('sums up what was missed', () => {
  // The count of threads decides between "1 thread" and "2 threads".
  expect(buildResumeSummaryContent(3, 2).title).toBe('3 new messages in 2 threads');
  expect(buildResumeSummaryContent(1, 1).title).toBe('1 new messages in 1 thread');
});

test('initials skip double blanks', () => {
  // Splitting at each blank gives "", "ann", "", "lee" and "". The empty words add no letter,
  // which leaves "al", then "AL".
  expect(getInitials(' ann  lee ')).toBe('AL');
});
