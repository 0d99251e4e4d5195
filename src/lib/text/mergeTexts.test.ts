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
    'Fell hard and is pale.\nUpset. ',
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
