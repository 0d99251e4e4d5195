import { saveSharedText } from './sharedText';

/** Saves a text on a server that stores what `keep` makes of it. */
const save = async (mine: string, keep: (text: string, writes: number) => string) => {
  let stored = 'Park at lot B.';
  let writes = 0;
  const text = await saveSharedText(
    { text: mine, over: stored },
    {
      read: () => Promise.resolve(stored),
      write: (sent) => Promise.resolve(void (stored = keep(sent, ++writes))),
    },
  );
  return { text, writes };
};

test.each<[what: string, mine: string, keep: (text: string, writes: number) => string, now: string]>([
  ['spaces that the server drops', 'Park at lot B.\n', (text) => text.trim(), 'Park at lot B.'],
  ['a removal', '', (text) => text, ''],
  [
    'what somebody wrote over at the same moment',
    'Park at lot C.',
    (text, writes) => (writes === 1 ? 'Park at lot B. Ask for Lena.' : text),
    'Park at lot C.\nAsk for Lena.',
  ],
])('%s: the text is saved', async (_, mine, keep, now) => {
  expect((await save(mine, keep)).text).toBe(now);
});

test('whoever writes what the server doesn’t keep is told so', async () => {
  await expect(save('Park at lot C.', () => 'Park at lot B.')).rejects.toThrow("wasn't saved");
});
