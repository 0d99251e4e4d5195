import { randomUUID } from 'node:crypto';
import { copyFile, mkdir, rm, writeFile } from 'node:fs/promises';
import path from 'node:path';

import type { Backend } from '../backend';

/** Where the bytes of this version lie: never under a name that a client chose. */
export function filePath(backend: Backend, version: string): string {
  return path.join(backend.folder, 'files', version);
}

/**
 * Writes the bytes, then the row that names them, so that a row never lacks its bytes. A refused row takes them along.
 */
export async function keepFile<Result>(
  backend: Backend,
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

/** Removes the bytes that no row names any more. What a crash leaves behind goes with the next. */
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
