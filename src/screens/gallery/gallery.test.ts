/** @jest-environment node */
import { readdirSync, readFileSync } from 'node:fs';
import path from 'node:path';

const KIT = path.join(__dirname, '../../components');

/** They stand once in the app or fill a screen of their own. A SheetBackdrop needs a draggable sheet, and none is there yet. */
const NOT_SHOWN = [
  'AlertHost',
  'ComingScreen',
  'FullCover',
  'ImpersonationBanner',
  'SheetBackdrop',
  'SignaturePad',
];

test('the gallery shows every piece of the kit', () => {
  const shown = new Set<string>();
  function show(file: string) {
    for (const [, name] of readFileSync(file, 'utf8').matchAll(/from '\.[^']*\/([A-Z]\w+)'/g)) {
      const piece = pieces.get(name!);
      if (!piece || shown.has(name!)) continue;
      shown.add(name!);
      show(piece);
    }
  }

  const pieces = new Map(
    readdirSync(KIT, { recursive: true, encoding: 'utf8' })
      .filter((file) => /[A-Z]\w+\.tsx$/.test(file) && !/\.(test|web|ios)\.|^notifications/.test(file))
      .map((file) => [path.basename(file, '.tsx'), path.join(KIT, file)]),
  );
  for (const page of readdirSync(__dirname)) show(path.join(__dirname, page));
  expect([...pieces.keys()].filter((name) => !shown.has(name)).sort()).toEqual(NOT_SHOWN);
});
