import { mergeTexts } from './mergeTexts';

test.each([
  ['both add at the end', 'Fell.', 'Fell. Dizzy.', 'Fell.\nGave water.', 'Fell. Dizzy.\nGave water.'],
  ['both begin it', '', 'Fell', 'Gave water', 'Fell\nGave water'],
  [
    'one is in the middle of a word',
    'Pt stat',
    'Pt states pain',
    'Pt stat\nO2 on.',
    'Pt states pain\nO2 on.',
  ],
  [
    'they change different sentences',
    'A is 1. B is 2. C',
    'A is 3. B is 2. C!',
    'A is 1. B is 4. C',
    'A is 3. B is 4. C!',
  ],
  [
    'one takes out what the other keeps',
    'One. Two. Three.',
    'One. Three.',
    'One. Two. Three. Four.',
    'One. Three. Four.',
  ],
  [
    'one takes out what the other rewrites',
    'One. Two.',
    'One.',
    'One. Two and a half.',
    'One. Two and a half.',
  ],
  ['both made the same change', 'Pain 2.', 'Pain 4. Calm.', 'Pain 4.', 'Pain 4. Calm.'],
  [
    'one repeats a sentence',
    'Vomited.',
    'Vomited.\nVomited.',
    'Shaky.\nVomited.',
    'Shaky.\nVomited.\nVomited.',
  ],
])('%s', (_, before, mine, theirs, text) => {
  expect(mergeTexts(before, mine, theirs)).toEqual({ text, doubled: [] });
});

test.each([
  ['Gave 2.5 mg.', 'Gave 3.5 mg.', 'Gave 2.0 mg.', 'Gave 3.5 mg.\nGave 2.0 mg.', 'Gave 2.0 mg.'],
  [
    'Fell. Calm. Pale.',
    'Fell hard and is pale.',
    'Fell. Upset. Pale.',
    'Fell hard and is pale. Upset. ',
    'Upset.',
  ],
])('a sentence that both rewrote is there twice, never mixed: %s', (before, mine, theirs, text, doubled) => {
  expect(mergeTexts(before, mine, theirs)).toEqual({ text, doubled: [doubled] });
});

test('whoever is right replaces what the other has made of the same sentence, and nothing else', () => {
  const [before, mine] = ['# Radios\nUse 1.\nRest.\n', '# Radios\nUse 2.\nRest.\n'];
  const theirs = '# Radios\nUse 3.\nRest.\nCharge them.\n';
  const text = '# Radios\nUse 2.\nRest.\nCharge them.\n';
  expect(mergeTexts(before, mine, theirs, true)).toEqual({ text, doubled: ['Use 3.'] });
});

const TABLE = '| Post | Channel |\n| --- | --- |\n| North | 1 |\n';
test.each([
  [
    'one adds a row to a table',
    `${TABLE}\nHi.`,
    `${TABLE}| A | 2 |\n\nHi.`,
    `${TABLE}\nHello.`,
    `${TABLE}| A | 2 |\n\nHello.`,
  ],
  [
    'both add a row',
    `${TABLE}\nHi.`,
    `${TABLE}| A | 2 |\n\nHi.`,
    `${TABLE}| B | 3 |\n\nHi.`,
    `${TABLE}| A | 2 |\n| B | 3 |\n\nHi.`,
  ],
  ['both add a paragraph at the end', 'Hi.', 'Hi.\n\nMine.', 'Hi.\n\n## Theirs', 'Hi.\n\nMine.\n\n## Theirs'],
  [
    'one rewrites the last one, and the other goes on',
    'Hi.',
    'Hello.',
    'Hi.\n\nTheirs.',
    'Hello.\n\nTheirs.',
  ],
  ['one puts a step first', '1. A.\n2. B.', '1. C.\n2. A.\n3. B.', '1. A.\n2. D.', '1. C.\n2. A.\n2. D.'],
  ['one takes out what the other goes on from', '# A\n\nB. C.', '# A\n\nC.', '# A\n\nB. D.', '# A\n\nD.'],
])('lines and paragraphs stay apart as they were written: %s', (_, before, mine, theirs, text) => {
  expect(mergeTexts(before, mine, theirs).text).toBe(text);
});

test.each([
  ['A is 1. B is 2.', 'A is 1. B is 3.', 'A is 4. B is 2.', 'A is 4. B is 3.'],
  ['A. B. C.', 'A. B. D.', 'A. C.', 'A. D.'],
  ['- A\n\n## B', '- A\n\n## C', '- A\n- D\n\n## B', '- A\n- D\n\n## C'],
])('joined once more, as after a lost answer, it stays as it is: %s', (before, mine, theirs, text) => {
  expect(mergeTexts(before, mine, theirs, true)).toEqual({ text, doubled: [] });
  expect(mergeTexts(before, mine, text, true)).toEqual({ text, doubled: [] });
});
