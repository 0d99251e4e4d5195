import * as chartThreads from '@/api/chat/chartThreads';
import * as storage from '@/api/chat/store/storage';
import * as kept from '@/api/chat/store/threads';
import * as service from '@/api/chat/threads';
import * as settings from '@/api/chat/threadSettings';
import type { ChartThreadInfo, ChatThread } from '@/api/chat/types';
import { followLive, type LiveChange, type LiveOptions } from '@/services/data/live';

import { createChats } from './chats';

jest.mock('@/api/chat/threads');
jest.mock('@/api/chat/threadSettings');
jest.mock('@/api/chat/chartThreads');
jest.mock('@/api/chat/store/storage');
jest.mock('@/api/chat/store/threads');
jest.mock('@/services/data/live');
jest.mock('@/lib/state/afterStart', () => ({ afterStart: (run: () => void) => run() }));

const { autoJoinVisibleChannels, listThreads } = jest.mocked(service);
const { fetchChartInfoForThreads } = jest.mocked(chartThreads);

const thread = (id: string, more: Partial<ChatThread> = {}) =>
  ({
    id,
    type: 'dms',
    lastMessage: '',
    lastMessageTimestamp: 0,
    unreadCount: 0,
    isPinned: false,
    ...more,
  }) as ChatThread;

let chats: ReturnType<typeof createChats>;
let live: LiveOptions;
const stopped = jest.fn();

beforeEach(() => {
  jest.resetAllMocks();
  jest.spyOn(console, 'warn').mockImplementation();
  autoJoinVisibleChannels.mockResolvedValue(true);
  listThreads.mockResolvedValue([thread('a', { unreadCount: 2 }), thread('b')]);
  jest.mocked(kept.getCachedThreads).mockResolvedValue([]);
  jest.mocked(storage.getSyncState).mockResolvedValue(null);
  jest.mocked(followLive).mockImplementation((options) => {
    live = options;
    return { reload: jest.fn(), stop: stopped };
  });
  chats = createChats();
});

const settle = () => new Promise(setImmediate);

async function signIn(userId: string | null = 'maya') {
  chats.follow(userId);
  await settle();
}

let minute = 0;
function speak(threadId: string, more: Record<string, unknown> = {}, event: LiveChange['event'] = 'INSERT') {
  const created_at = new Date(Date.UTC(2026, 0, 1, 0, ++minute)).toISOString();
  const row = {
    id: `m${minute}`,
    thread_id: threadId,
    sender_id: 'owen',
    text: 'Hello',
    created_at,
    ...more,
  };
  live.onEvent!({ table: 'messages', event, row, old: {} });
  return row;
}

const counts = () => [chats.current().unreadTotal, chats.current().unreadByThread];

test('a message counts where nobody reads it', async () => {
  await signIn();
  expect(counts()).toEqual([2, { a: 2, b: 0 }]);
  const onNew = jest.fn();
  const onChanged = jest.fn();
  const stopListening = chats.operations.addRealtimeListener('a', onNew, onChanged);
  const { id, created_at } = speak('a');
  expect(onNew).toHaveBeenCalledWith({
    id,
    threadId: 'a',
    senderId: 'owen',
    text: 'Hello',
    createdAt: created_at,
  });
  speak('a', { text: 'Edited' }, 'UPDATE');
  expect(onChanged).toHaveBeenCalledTimes(1);
  speak('b', { sender_id: 'maya' });
  speak('b', { sender_id: null, is_system: true });
  expect(counts()).toEqual([2, { a: 2, b: 0 }]);

  stopListening();
  speak('a');
  const last = speak('b', { text: 'Oops' });
  expect(counts()).toEqual([4, { a: 3, b: 1 }]);
  expect(chats.current().threads[1]).toMatchObject({ lastMessage: 'Oops', unreadCount: 1 });
  speak('b', { created_at: last.created_at, is_deleted: true }, 'UPDATE');
  expect(chats.current().threads[1]).toMatchObject({ lastMessage: 'Message deleted', unreadCount: 1 });

  chats.operations.markThreadRead('a');
  chats.operations.markThreadRead('a');
  expect(counts()).toEqual([1, { a: 0, b: 1 }]);
});

test('a new conversation is looked up once, and one that is left out on purpose never', async () => {
  const chart = { discharged: false, patientInitials: 'J.D.' } as ChartThreadInfo;
  fetchChartInfoForThreads.mockResolvedValue(
    new Map([
      ['here', chart],
      ['home', { ...chart, discharged: true }],
    ]),
  );
  const teams = [
    thread('team', { chartId: 'here' }),
    thread('old team', { chartId: 'home', unreadCount: 5 }),
  ];
  listThreads.mockResolvedValue(teams);
  await signIn();
  expect(chats.current()).toMatchObject({
    unreadTotal: 0,
    threads: [{ id: 'team', chartPatientInitials: 'J.D.' }],
  });
  speak('old team');
  await settle();
  expect(listThreads).toHaveBeenCalledTimes(1);

  listThreads.mockResolvedValue([...teams, thread('new', { unreadCount: 1 })]);
  speak('new');
  speak('hidden');
  await settle();
  expect(counts()).toEqual([1, { team: 0, new: 1 }]);
  const loads = listThreads.mock.calls.length;
  speak('hidden');
  await settle();
  expect(listThreads).toHaveBeenCalledTimes(loads);

  fetchChartInfoForThreads.mockRejectedValue(new Error('No answer'));
  await chats.operations.refreshThreads();
  expect(chats.current().threads[0]).toMatchObject({ id: 'team', chartPatientInitials: 'J.D.' });
});

test('it follows the conversations that are listed, and hears at once of a new one', async () => {
  const filters = () => jest.mocked(followLive).mock.calls.map(([{ feeds }]) => feeds[0]!.filter);
  await signIn();
  expect(filters()).toEqual([undefined, 'thread_id=in.(a,b)']);
  const before = live;
  listThreads.mockResolvedValue([thread('b'), thread('a'), thread('new')]);
  const row = { thread_id: 'new', user_id: 'maya' };
  live.onEvent!({ table: 'thread_members', event: 'INSERT', row, old: {} });
  await settle();
  expect(chats.current().threads).toHaveLength(3);
  expect(filters()).toHaveLength(3);

  // Until the new live connection stands, the old one goes on. A message that both report counts once.
  const message = speak('a');
  before.onEvent!({ table: 'messages', event: 'INSERT', row: message, old: {} });
  expect(counts()).toEqual([1, { a: 1, b: 0, new: 0 }]);
  stopped.mockClear();
  listThreads.mockResolvedValue([thread('b'), thread('a'), thread('new', { unreadCount: 1 })]);
  live.onLive!(true);
  expect(stopped).toHaveBeenCalledTimes(2);
  await settle();
  expect(counts()).toEqual([1, { a: 0, b: 0, new: 1 }]);

  // A provider who moves to another state is removed from the old state's channel.
  listThreads.mockResolvedValue([thread('a')]);
  live.onEvent!({ table: 'access_changes', event: 'UPDATE', row: {}, old: {} });
  await settle();
  expect(chats.current().threads).toHaveLength(1);
  speak('new');
  await settle();

  // A member who is added again sees at once how much is unread.
  listThreads.mockResolvedValue([thread('a'), thread('new', { unreadCount: 1 })]);
  live.onEvent!({ table: 'thread_members', event: 'INSERT', row, old: {} });
  await settle();
  expect(counts()).toEqual([1, { a: 0, new: 1 }]);
});

test('what happens while a list is on its way is not undone by it', async () => {
  await signIn();
  let answer = (_: ChatThread[]) => {};
  listThreads.mockImplementation(() => new Promise((done) => (answer = done)));
  const load = chats.operations.refreshThreads();
  await settle();
  speak('b');
  const known = speak('a');
  chats.operations.markThreadRead('b');
  speak('b');
  await chats.operations.starThreadOptimistic('b');
  const at = Date.parse(known.created_at);
  answer([thread('a', { unreadCount: 3, lastMessageTimestamp: at }), thread('b')]);
  await load;
  speak('a', { created_at: known.created_at });
  expect(counts()).toEqual([4, { a: 3, b: 1 }]);
  expect(chats.current().threads[1]).toMatchObject({ isStarred: true });

  listThreads.mockResolvedValue([thread('b')]);
  await chats.operations.refreshThreads();
  expect(chats.current().threads[0]!.isStarred).toBeUndefined();
});

test('marks show at once, and as before when the server refuses', async () => {
  const pin = (id: string, pinOrder: number) => thread(id, { isPinned: true, pinOrder });
  listThreads.mockResolvedValue([pin('one', 0), pin('three', 2), pin('two', 1), thread('four')]);
  await signIn();
  const pins = () => chats.current().threads.map(({ isPinned, pinOrder }) => (isPinned ? pinOrder : '-'));
  const { pinThreadOptimistic, unpinThreadOptimistic, archiveThreadOptimistic } = chats.operations;

  jest.mocked(settings.pinThread).mockRejectedValue(new Error('Maximum 8 pinned DMs reached'));
  const refused = pinThreadOptimistic('four');
  expect(pins()).toEqual([0, 2, 1, 3]);
  await expect(refused).rejects.toThrow('Maximum 8');
  expect(pins()).toEqual([0, 2, 1, '-']);

  await unpinThreadOptimistic('one');
  expect(pins()).toEqual(['-', 1, 0, '-']);
  await archiveThreadOptimistic('one', 'channels');
  expect(settings.archiveThread).toHaveBeenCalledWith('maya', 'one', 'channels');
  expect(chats.current().threads[0]!.isArchived).toBe(true);
});

test('without an answer the last known list stays and says how old it is', async () => {
  const keptAt = new Date(2026, 0, 1);
  listThreads.mockRejectedValue(new Error('No answer'));
  await signIn();
  expect(chats.current()).toMatchObject({ couldNotLoadThreads: true, threadsLoading: false });

  jest.mocked(kept.getCachedThreads).mockResolvedValue([thread('a', { unreadCount: 1 })]);
  jest.mocked(storage.getSyncState).mockResolvedValue(keptAt.toISOString());
  await signIn();
  expect(chats.current()).toMatchObject({
    unreadTotal: 1,
    threadsOldSince: keptAt,
    couldNotLoadThreads: false,
  });
  listThreads.mockResolvedValue([thread('b')]);
  await chats.operations.refreshThreads();
  expect(chats.current()).toMatchObject({ unreadTotal: 0, threadsOldSince: null });
  expect(kept.cacheThreads).toHaveBeenCalledWith([thread('b')]);
});

test('the next person sees nothing of the first, also not what comes late', async () => {
  await signIn();
  let answer = (_: ChatThread[]) => {};
  listThreads.mockImplementationOnce(() => new Promise((done) => (answer = done)));
  void chats.operations.refreshThreads();
  await settle();
  await signIn(null);
  await signIn('owen');
  expect(chats.current().unreadTotal).toBe(2);
  await signIn(null);
  answer([thread('hers', { unreadCount: 9 })]);
  await settle();
  expect(chats.current()).toMatchObject({
    threads: [],
    unreadTotal: 0,
    unreadByThread: {},
    threadsLoading: false,
  });
  expect(stopped).toHaveBeenCalledTimes(jest.mocked(followLive).mock.calls.length);
  expect(listThreads).toHaveBeenLastCalledWith('owen');
  expect(autoJoinVisibleChannels).toHaveBeenCalledTimes(2);
});
