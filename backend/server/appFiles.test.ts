import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { gunzipSync, gzipSync } from 'node:zlib';

import { serveApp } from './appFiles';

test('whoever reads gzip gets the compressed copy of a file, if there is one', async () => {
  const folder = mkdtempSync(path.join(tmpdir(), 'sentrova-app-files-'));
  const write = (name: string, content: string | Buffer) => writeFileSync(path.join(folder, name), content);
  write('index.html', '<title>Sentrova</title>');
  write('index.html.gz', gzipSync('<title>Sentrova</title>'));
  write('icon.svg', '<svg/>');
  const load = async (address: string, accepted: string) => {
    const headers = { 'accept-encoding': accepted };
    const answer = await serveApp(folder, new Request(`http://localhost${address}`, { headers }));
    const content = Buffer.from(await answer.arrayBuffer());
    expect(answer.headers.get('content-length')).toBe(String(content.length));
    const encoding = answer.headers.get('content-encoding');
    const text = String(encoding === 'gzip' ? gunzipSync(content) : content);
    return [encoding, answer.headers.get('content-type'), text];
  };

  const page = ['text/html; charset=utf-8', '<title>Sentrova</title>'];
  expect(await load('/shifts', 'gzip, deflate, br')).toEqual(['gzip', ...page]);
  expect(await load('/shifts', 'identity')).toEqual([null, ...page]);
  expect(await load('/icon.svg', 'gzip')).toEqual([null, 'image/svg+xml', '<svg/>']);
  rmSync(folder, { recursive: true });
});
