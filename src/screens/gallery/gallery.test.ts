/** @jest-environment node */
import { readdirSync, readFileSync } from 'node:fs';
import path from 'node:path';

const COMPONENTS = path.join(__dirname, '../../components');
/** The folders whose pieces the gallery must show. */
const KIT = ['basics', 'fields', 'forms', 'lists', 'overlays', 'screen', 'states'];

/** Pieces that stand once in the app, fill a screen of their own, or have no looks. */
const NOT_SHOWN = [
  'AlertHost',
  'Beneath',
  'FocusFollows',
  'FormFields',
  'FullCover',
  'Guarded',
  'ImpersonationBanner',
  'MeasuredCell',
  'NoRecord',
  'TextQuestionHost',
  'TextRoom',
  'WrongClockLine',
];

test('the gallery shows every piece of the kit', () => {
  const shown = new Set<string>();
  function show(file: string) {
    for (const [, name] of readFileSync(file, 'utf8').matchAll(/from '[.@][^']*\/([A-Z]\w+)'/g)) {
      const piece = pieces.get(name!);
      if (!piece || shown.has(name!)) continue;
      shown.add(name!);
      show(piece);
    }
  }

  const pieces = new Map(
    KIT.flatMap((topic) =>
      readdirSync(path.join(COMPONENTS, topic))
        .filter((file) => /^[A-Z]\w+\.tsx$/.test(file))
        .map((file) => [path.basename(file, '.tsx'), path.join(COMPONENTS, topic, file)] as const),
    ),
  );
  for (const page of readdirSync(__dirname)) show(path.join(__dirname, page));
  expect([...pieces.keys()].filter((name) => !shown.has(name)).sort()).toEqual(NOT_SHOWN);
});
