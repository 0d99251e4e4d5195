import { existsSync, readdirSync } from 'node:fs';
import path from 'node:path';

const DEBIAN = '/usr/lib/postgresql';
const USUAL_PLACES = ['/opt/homebrew/opt/postgresql/bin', '/usr/local/opt/postgresql/bin'];

/** The folder with a PostgreSQL server's programs: the first on the PATH, or else Debian's newest, or Homebrew's. */
export function postgresFolder() {
  const onPath = (process.env.PATH ?? '').split(path.delimiter);
  const versions = existsSync(DEBIAN) ? readdirSync(DEBIAN).sort((a, b) => Number(b) - Number(a)) : [];
  const installed = versions.map((version) => path.join(DEBIAN, version, 'bin'));
  return [...onPath, ...installed, ...USUAL_PLACES].find((folder) => existsSync(path.join(folder, 'initdb')));
}
