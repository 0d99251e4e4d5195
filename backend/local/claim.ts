import { createHash } from 'node:crypto';
import { once } from 'node:events';
import { realpathSync, rmSync } from 'node:fs';
import { connect, createServer } from 'node:net';
import { text } from 'node:stream/consumers';

/**
 * Claims the data folder for this process, as two processes on the same tables would ruin them. Each listens on a socket
 * named after its folder, which the system closes however the process ends.
 */
export async function claim(folder: string): Promise<void> {
  const name = `sentrova-${createHash('sha256').update(realpathSync(folder)).digest('hex').slice(0, 16)}`;
  // Linux and Windows have sockets that are no files.
  const isFile = !['linux', 'win32'].includes(process.platform);
  const address = isFile
    ? `/tmp/${name}`
    : process.platform === 'linux'
      ? `\0${name}`
      : `\\\\.\\pipe\\${name}`;

  if (await listens(address)) return;
  const owner = await ownerOf(address);
  if (owner === String(process.pid)) return;
  if (owner === null && isFile) rmSync(address, { force: true });
  if (owner === null && (await listens(address))) return;
  throw new Error(
    `Another back end (process ${owner ?? 'unknown'}) uses ${folder}. Stop it or name another folder with --data.`,
  );
}

/** Listens on this address for as long as the process runs. False if a process already does, even if it is this one. */
async function listens(address: string): Promise<boolean> {
  const server = createServer((socket) => socket.on('error', () => {}).end(String(process.pid)));
  try {
    await once(server.listen(address), 'listening');
    server.unref();
    return true;
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === 'EADDRINUSE') return false;
    throw error;
  }
}

/** The id of the process that listens on this address, or null if none does any more. */
async function ownerOf(address: string): Promise<string | null> {
  return text(connect(address)).catch(() => null);
}
