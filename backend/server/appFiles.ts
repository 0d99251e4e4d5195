import { openAsBlob, statSync } from 'node:fs';
import path from 'node:path';

const TYPES: Record<string, string> = {
  '.html': 'text/html; charset=utf-8',
  '.js': 'text/javascript; charset=utf-8',
  '.css': 'text/css; charset=utf-8',
  '.json': 'application/json; charset=utf-8',
  '.png': 'image/png',
  '.jpg': 'image/jpeg',
  '.webp': 'image/webp',
  '.svg': 'image/svg+xml',
  '.txt': 'text/plain',
  '.ico': 'image/x-icon',
  '.ttf': 'font/ttf',
  '.woff2': 'font/woff2',
  '.mp3': 'audio/mpeg',
  '.pdf': 'application/pdf',
  '.wasm': 'application/wasm',
};

/** What has its version in its name never changes. */
const VERSIONED = /^\/(_expo|assets)\//;

/** The media type of a file, by its name. */
export function typeOf(file: string): string {
  return TYPES[path.extname(file)] ?? 'application/octet-stream';
}

/**
 * Serves a build of the app. An address without a file extension is a screen's: it gets the start page, and the app opens
 * the screen. Whoever reads gzip gets the compressed copy that the build has put beside a file.
 */
export async function serveApp(folder: string, request: Request): Promise<Response> {
  // The path comes from a parsed URL, which can't hold `..`.
  const { pathname } = new URL(request.url);
  const file = path.join(folder, path.extname(pathname) ? pathname : 'index.html');
  if (!isFile(file)) return new Response('Not found', { status: 404 });
  const isCompressed =
    Boolean(request.headers.get('accept-encoding')?.includes('gzip')) && isFile(`${file}.gz`);
  // A copy in memory for each of some hundred readers on a slow network would take gigabytes.
  const content = await openAsBlob(isCompressed ? `${file}.gz` : file);
  return new Response(content, {
    headers: {
      'content-type': typeOf(file),
      'content-length': String(content.size),
      ...(isCompressed && { 'content-encoding': 'gzip' }),
      vary: 'accept-encoding',
      'cache-control': VERSIONED.test(pathname) ? 'max-age=31536000, immutable' : 'no-cache',
      // Only isolated pages get the shared memory that the database in the browser needs.
      'cross-origin-opener-policy': 'same-origin',
      'cross-origin-embedder-policy': 'credentialless',
    },
  });
}

function isFile(file: string): boolean {
  return Boolean(statSync(file, { throwIfNoEntry: false })?.isFile());
}
