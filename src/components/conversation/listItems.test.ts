import { buildListItems, formatDateLabel, type ListedMessage } from './listItems';

const at = (day: number, hour: number, minute = 0) => new Date(2026, 2, day, hour, minute).toISOString();

const message = (id: string, senderId: string, createdDate: string, more: Partial<ListedMessage> = {}) => ({
  id,
  senderId,
  createdDate,
  text: id,
  ...more,
});

/**
 * Writes each message's id by its place in its group: "id" stands alone, "[id" is the first, "-id" is in between and "id]"
 * is the last.
 */
const outline = (messages: ListedMessage[]) =>
  buildListItems(messages).map((item) => {
    if (item.kind !== 'message') return item.kind === 'date' ? item.date : `(${item.text})`;
    const { id, isFirstInGroup, isLastInGroup } = item;
    if (isFirstInGroup && isLastInGroup) return id;
    return isFirstInGroup ? `[${id}` : isLastInGroup ? `${id}]` : `-${id}`;
  });

test('messages stand by time, under their day, in groups of one sender', () => {
  const messages = [
    message('late', 'owen', at(3, 23, 50)),
    message('first', 'maya', at(3, 9)),
    message('joined', '', at(3, 9, 5), { isSystem: true }),
    message('second', 'maya', at(3, 9, 6)),
    message('third', 'maya', at(3, 9, 7)),
    message('fourth', 'maya', at(3, 9, 8)),
    message('early', 'owen', at(4, 0, 10)),
  ];
  expect(outline(messages)).toEqual([
    'Tuesday, March 3',
    'first',
    '(joined)',
    '[second',
    '-third',
    'fourth]',
    'late',
    'Wednesday, March 4',
    'early',
  ]);
  expect(buildListItems([])).toEqual([]);
});

test('what waits on a phone whose clock is slow stays at the end', () => {
  const items = buildListItems([
    message('mine', 'maya', at(2, 8), { localDeliveryStatus: 'queued' }),
    message('theirs', 'owen', at(3, 9)),
    message('given up', 'maya', at(1, 8), { localDeliveryStatus: 'failed' }),
  ]);
  expect(items.map(({ id }) => id)).toEqual(['date-2026-2-1', 'given up', 'date-2026-2-3', 'theirs', 'mine']);
});

test.each([
  [new Date(2026, 0, 1, 0, 5), 'Today'],
  [new Date(2025, 11, 31, 23, 55), 'Yesterday'],
  [new Date(2025, 11, 30, 12), 'Tuesday, December 30'],
])('%s is "%s"', (date, label) => {
  expect(formatDateLabel(date, new Date(2026, 0, 1, 12))).toBe(label);
});
