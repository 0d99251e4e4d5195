import { isOfKind, kindOf, mayArchive, shownThreads, sortAllChannels, sortThreads } from './threadLists';
import type { ChatThread } from './types';

const HOUR = 3_600_000;
const NOW = Date.UTC(2026, 5, 1);

const thread = (id: string, more: Partial<ChatThread> = {}) =>
  ({
    id,
    name: id,
    type: 'events',
    lastMessageTimestamp: 0,
    unreadCount: 0,
    isStarred: false,
    ...more,
  }) as ChatThread;
const idsOf = (threads: ChatThread[]) => threads.map(({ id }) => id).join(' ');

test('juniors see a care team for three days, and nobody what is over', () => {
  const threads = [
    thread('71h', { chartId: 'c', lastMessageTimestamp: NOW - 71 * HOUR }),
    thread('73h', { chartId: 'c', lastMessageTimestamp: NOW - 73 * HOUR }),
    thread('running', { projectId: 'p', projectStatus: 'Planning' }),
    thread('billed', { projectId: 'p', projectStatus: 'Invoicing' }),
    thread('away', { isArchived: true }),
  ];
  expect(idsOf(shownThreads(threads, 2, NOW))).toBe('71h running');
  expect(idsOf(shownThreads(threads, 3, NOW))).toBe('71h 73h running');
});

test('a private care team is of two kinds, but counts as a care team', () => {
  const both = thread('both', { chartId: 'c', channelType: 'private', eventId: 'e' });
  expect([isOfKind(both, 'private'), isOfKind(both, 'chart'), isOfKind(both, 'event')]).toEqual([
    true,
    true,
    false,
  ]);
  expect(kindOf(both)).toBe('chart');
  expect(kindOf(thread('venue', { channelType: 'venue' }))).toBe('project');
});

test('each list has its order', () => {
  const threads = [
    thread('beta', { lastMessageTimestamp: 4 }),
    thread('new', { unreadCount: 1, lastMessageTimestamp: 2 }),
    thread('alpha', { lastMessageTimestamp: 1 }),
    thread('newer', { unreadCount: 1, lastMessageTimestamp: 3 }),
    thread('starred', { isStarred: true }),
  ];
  expect(idsOf(sortThreads(threads))).toBe('starred newer new beta alpha');
  expect(idsOf(sortAllChannels(threads))).toBe('newer new alpha beta starred');
});

test.each([
  ['a care team', { chartId: 'c', createdBy: 'me' }, 10, false],
  ['a direct message', { type: 'dms' }, 2, true],
  ['an event without an end', { eventId: 'e', createdBy: 'me' }, 10, false],
  ['an event that goes on', { eventId: 'e', eventEndDate: '2026-07-01' }, 10, false],
  ['an event that is over, as a manager', { eventId: 'e', eventEndDate: '2026-05-01' }, 6, true],
  [
    'an event that is over, as its creator',
    { eventId: 'e', eventEndDate: '2026-05-01', createdBy: 'me' },
    2,
    true,
  ],
  ["somebody else's channel", { type: 'channels', createdBy: 'owen' }, 5, false],
  ['a project', { projectId: 'p' }, 10, false],
] as [string, Partial<ChatThread>, number, boolean][])('archives %s', (_, more, level, may) => {
  expect(mayArchive(thread('x', more), { id: 'me', level }, NOW)).toBe(may);
});
