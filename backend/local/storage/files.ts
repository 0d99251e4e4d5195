import { randomUUID } from 'node:crypto';
import { copyFile, mkdir, readdir, rm, stat, writeFile } from 'node:fs/promises';
import path from 'node:path';

import type { Backend } from '../backend';
import { birthOf } from '../tables';

type Keeper = Pick<Backend, 'database' | 'folder'>;

/** Where the bytes of this version are. The path never holds a name that a client chose. */
export function filePath(backend: Keeper, version: string): string {
  return path.join(backend.folder, 'files', version);
}

/**
 * Writes the bytes first and then the row that names them, so that no row lacks its bytes. If the row is refused, the bytes
 * are removed again.
 */
export async function keepFile<Result>(
  backend: Keeper,
  source: Uint8Array | { version: string },
  writeRow: (version: string) => Promise<Result>,
): Promise<Result> {
  const version = randomUUID();
  const file = filePath(backend, version);
  await mkdir(path.dirname(file), { recursive: true });
  try {
    if (source instanceof Uint8Array) await writeFile(file, source);
    else await copyFile(filePath(backend, source.version), file);
    return await writeRow(version);
  } catch (error) {
    await rm(file, { force: true });
    throw error;
  }
}

/** Removes bytes that no row names any more. Those that a crash leaves behind are removed the next time. */
export async function removeDiscardedFiles(backend: Backend): Promise<void> {
  const { rows } = await backend.database.asOwner((sql) =>
    sql.query<{ version: string }>('select version from storage.discarded_files'),
  );
  if (rows.length === 0) return;
  const versions = rows.map(({ version }) => version);
  await Promise.all(versions.map((version) => rm(filePath(backend, version), { force: true })));
  await backend.database.asOwner((sql) =>
    sql.query('delete from storage.discarded_files where version = any ($1)', [versions]),
  );
}

/** Removes the bytes of uploads that a crash broke off before their row was written. */
export async function removeBrokenUploads(backend: Keeper): Promise<void> {
  const folder = path.join(backend.folder, 'files');
  const versions = await readdir(folder).catch(() => []);
  const { rows } = await backend.database.asOwner((sql) =>
    sql.query<{ version: string }>('select version from storage.objects'),
  );
  const named = new Set(rows.map(({ version }) => version));
  const birth = birthOf(backend.folder);
  for (const version of versions.filter((each) => !named.has(each))) {
    const file = path.join(folder, version);
    // Older files may belong to tables that were put aside when the schema changed.
    if ((await stat(file)).mtimeMs > birth) await rm(file);
  }
}
