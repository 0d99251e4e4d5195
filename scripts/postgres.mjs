import { spawnSync } from 'node:child_process';
import { existsSync, readdirSync } from 'node:fs';
import path from 'node:path';

/** The first version whose views can check the rights of whoever reads them. */
export const OLDEST_POSTGRES = 15;

const DEBIAN = '/usr/lib/postgresql';
const USUAL_PLACES = ['/opt/homebrew/opt/postgresql/bin', '/usr/local/opt/postgresql/bin'];

/** The folder with a PostgreSQL server's programs: the first on the PATH, or else Debian's newest, or Homebrew's. */
export function postgresFolder() {
  const onPath = (process.env.PATH ?? '').split(path.delimiter);
  const versions = existsSync(DEBIAN) ? readdirSync(DEBIAN).sort((a, b) => Number(b) - Number(a)) : [];
  const installed = versions.map((version) => path.join(DEBIAN, version, 'bin'));
  return [...onPath, ...installed, ...USUAL_PLACES].find(isNewEnough);
}

function isNewEnough(folder) {
  const initdb = path.join(folder, 'initdb');
  if (!existsSync(initdb)) return false;
  // Such as "initdb (PostgreSQL) 15.8".
  const { stdout } = spawnSync(initdb, ['--version'], { encoding: 'utf8' });
  return Number(/\) (\d+)/.exec(stdout ?? '')?.[1]) >= OLDEST_POSTGRES;
}
