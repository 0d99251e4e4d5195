import { SUPABASE_ANON_KEY, SUPABASE_URL } from '../config';
import { sendWithToken } from '../dataClient';
import { sendAgainIfLost } from '../unsent/lostAnswer';
import { getOwnSession, whoAsks } from '../supabaseData';
import { checkMayChange } from '../viewedPerson';

import { sendFile } from './sendFile';
import { rememberSent } from './signedLinks';

export interface FileRequest {
  url: string;
  uri: string;
  headers: Record<string, string>;
  onProgress?: (part: number) => void;
  signal: AbortSignal;
}

export interface FileAnswer {
  status: number;
  body: string;
}

interface Upload {
  bucket: string;
  path: string;
  uri: string;
  mimeType: string;
  /** How long a copy of the file may be cached. */
  cacheSeconds?: number;
  /** From 0 to 1. */
  onProgress?: (part: number) => void;
}

const ALREADY_THERE = 409;
/**
 * How long an upload may stand still. On a bad signal the file may go out and no answer ever come, but an upload that moves
 * may take its time.
 */
const STANDSTILL_MS = 60_000;

/**
 * Puts a file into a bucket. A file that lies there already counts as sent: the path is the caller's own, and the answer
 * to the first try may have been lost.
 */
export async function uploadFile({
  bucket,
  path,
  uri,
  mimeType,
  cacheSeconds = 3600,
  onProgress,
}: Upload): Promise<void> {
  checkMayChange();
  const asker = whoAsks();
  const place = [bucket, ...path.split('/')].map(encodeURIComponent).join('/');
  const headers = {
    apikey: SUPABASE_ANON_KEY,
    'content-type': mimeType,
    'cache-control': `max-age=${cacheSeconds}`,
    'x-upsert': 'false',
  };
  const nextToken = async (refusedToken?: string) => (await getOwnSession(refusedToken)).access_token;
  const send = (token: string | null) =>
    unlessItStops(onProgress, {
      url: `${SUPABASE_URL}/storage/v1/object/${place}`,
      uri,
      headers: { ...headers, authorization: `Bearer ${token}` },
    });
  // The upload has tries of its own, so that it uses up none of those for the record that is saved with the file.
  const answer = await sendAgainIfLost(async () => {
    const answer = await sendWithToken(nextToken, send, ({ body }) => body);
    if (isForeign(answer))
      throw new TypeError(`Network request failed: ${answer.status} from a foreign server`);
    return answer;
  });
  // Whatever the app did with this answer would happen in the name of the next user.
  if (whoAsks() !== asker) throw new DOMException('Signed out', 'AbortError');
  if (answer.status < 300) {
    // Only pictures are small enough to be shown from the device later.
    if (mimeType.startsWith('image/')) rememberSent(bucket, path, uri);
    return;
  }
  const refusal = readRefusal(answer.body);
  // The file store answers 400 to nearly everything. The status that it means stands in the body.
  const status = Number(refusal.statusCode) || answer.status;
  if (status === ALREADY_THERE) return;
  throw Object.assign(new Error(refusal.message ?? `The file was refused (${status})`), { status });
}

/**
 * Whether a web page came instead of the server's answer: from a hotspot that wants a sign-in, or a gateway whose server is
 * down. Its status may even say that all went well.
 */
const isForeign = ({ status, body }: FileAnswer) => /^\s*</.test(body) && (status < 400 || status >= 500);

async function unlessItStops(
  onProgress: Upload['onProgress'],
  request: Omit<FileRequest, 'signal' | 'onProgress'>,
): Promise<FileAnswer> {
  const stop = new AbortController();
  let limit: ReturnType<typeof setTimeout>;
  function waitAgain() {
    clearTimeout(limit);
    limit = setTimeout(() => stop.abort(), STANDSTILL_MS);
  }
  waitAgain();
  try {
    return await sendFile({
      ...request,
      signal: stop.signal,
      onProgress(part) {
        waitAgain();
        onProgress?.(part);
      },
    });
  } finally {
    clearTimeout(limit!);
  }
}

function readRefusal(body: string): { statusCode?: string; message?: string } {
  try {
    return JSON.parse(body) as { statusCode?: string; message?: string };
  } catch {
    return {};
  }
}
