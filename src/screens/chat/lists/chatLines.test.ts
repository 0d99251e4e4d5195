/*
 * Checks the lines built for channels and groups, mostly by their keys, which show the part, the
 * thread and the order at once.
 */
import type { ChatThread } from '@/api/chat/types';

import { channelLines, groupLines, type ChatLine, type Fold } from './chatLines';

/**
 * The cast lets a test name only the fields it is about; the id doubles as the name.
 */
const thread = (id: string, more: Partial<ChatThread> = {}) =>
  ({ id, name: id, type: 'channels', unreadCount: 0, lastMessageTimestamp: 0, ...more }) as ChatThread;
const keys = (lines: ChatLine[]) => lines.map(({ key }) => key);
/**
 * An archive that is still loading: no threads yet, and no failure.
 */
const archive = { threads: undefined, failed: false, isAlwaysShown: false };
const folded = (...folds: Fold[]) => new Set(folds);

test('a starred channel stands in two places, and the archive stays in reach', () => {
  // 'ops' has no `channelType`, and whatever isn't regional counts as global.
  const channels = [thread('ops', { isStarred: true }), thread('ny', { channelType: 'regional' })];
  expect(keys(channelLines(channels, archive, folded('archived', 'regional')))).toEqual([
    'starred',
    'starred ops',
    'global',
    'global ops',
    'regional',
    'archived',
  ]);
  // Without channels even the heading of the archive is left out, while groups keep it.
  expect(channelLines([], archive, folded('archived'))).toEqual([]);
  expect(keys(groupLines([], true, archive, folded('archived')))).toEqual(['empty', 'archived']);
});

test('an archive without anything in it shows to managers only', () => {
  const known = { ...archive, threads: [] };
  expect(keys(groupLines([thread('a')], false, known, folded()))).toEqual(['a']);
  // The archive is unfolded here, so its state comes after its heading, as the last line.
  expect(groupLines([], false, { ...known, isAlwaysShown: true }, folded()).at(-1)).toMatchObject({
    state: 'none archived',
  });
  expect(groupLines([], false, { ...archive, failed: true }, folded()).at(-1)).toMatchObject({
    state: 'failed',
  });
});
