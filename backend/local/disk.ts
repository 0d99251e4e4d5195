import { statfsSync } from 'node:fs';

/**
 * The embedded Postgres writes a log in files of 16 MB, and never answers again after it could not begin one. So writes
 * are refused while there is still room for some.
 */
const ROOM_FOR_WRITES = 64 * 1024 * 1024;

export function hasRoom(folder: string): boolean {
  const { blocks, bavail, bsize } = statfsSync(folder);
  // Some file systems tell nothing of their size.
  return blocks === 0 || bavail * bsize > ROOM_FOR_WRITES;
}
