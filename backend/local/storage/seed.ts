import { existsSync, readdirSync } from 'node:fs';
import { readFile } from 'node:fs/promises';
import path from 'node:path';

import { typeOf } from '../../server/appFiles';
import type { Backend } from '../backend';
import { keepFile } from './files';
import { metadataOf, writeObject } from './upload';

/**
 * Stores each file of a folder under the bucket and the name that its path there tells, such as `papers/maya/card.pdf`. Each
 * file is stored only once, even if somebody has replaced or removed it since.
 */
export async function seedFiles(
  backend: Pick<Backend, 'database' | 'folder'>,
  folder: string,
): Promise<void> {
  const found = await backend.database.asOwner((sql) =>
    // Earlier versions of the back end added a hash to the file's name.
    sql.query<{ place: string }>(
      `select regexp_replace(seed, ' [0-9a-f]{64}$', '') as place from platform.sown_files`,
    ),
  );
  const sown = new Set(found.rows.map(({ place }) => place));
  for (const place of filesBelow(folder)) {
    if (sown.has(place)) continue;
    const bytes = await readFile(path.join(folder, place));
    const [bucket = '', ...names] = place.split('/');
    const metadata = metadataOf({ bytes, type: typeOf(place), cacheControl: 'max-age=3600' });
    await keepFile(backend, bytes, (version) =>
      backend.database.asOwner(async (sql) => {
        const object = { bucket, name: names.join('/'), ownerId: null, overwrite: true };
        await writeObject(sql, object, { version, metadata, userMetadata: {} });
        await sql.query('insert into platform.sown_files values ($1)', [place]);
      }),
    ).catch((error: Error) => {
      throw new Error(`${path.join(folder, place)}: ${error.message}`, { cause: error });
    });
  }
}

function filesBelow(folder: string): string[] {
  if (!existsSync(folder)) return [];
  const entries = readdirSync(folder, { withFileTypes: true, recursive: true });
  const files = entries.filter((entry) => entry.isFile() && !entry.name.startsWith('.'));
  return files
    .map((entry) => path.relative(folder, path.join(entry.parentPath, entry.name)).replaceAll(path.sep, '/'))
    .sort();
}
