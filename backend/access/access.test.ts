import { execFileSync } from 'node:child_process';
import { readFileSync } from 'node:fs';
import path from 'node:path';

const LIST = path.join(__dirname, 'list.txt');

const linesOf = (text: string) => text.split('\n').filter((line) => line !== '' && !line.startsWith('#'));

test('everybody may do exactly what the list says', () => {
  const measure = ['--import', 'tsx', path.join(__dirname, 'measure.ts')];
  const found = linesOf(execFileSync(process.execPath, measure, { encoding: 'utf8' }));
  const listed = linesOf(readFileSync(LIST, 'utf8'));

  const missing = found.filter((line) => !listed.includes(line));
  const wrong = listed.filter((line) => !found.includes(line));
  if (missing.length + wrong.length === 0) return;
  throw new Error(
    [
      'backend/access/list.txt differs from what people can really do.',
      ...(wrong.length > 0 ? ['It says, but it is not so:', ...wrong] : []),
      ...(missing.length > 0 ? ['If this is what you mean, put it into the list:', ...missing] : []),
    ].join('\n'),
  );
}, 120_000);
