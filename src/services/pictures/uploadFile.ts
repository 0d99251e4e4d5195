import { isAuthRetryableFetchError } from '@supabase/supabase-js';

import { SUPABASE_ANON_KEY, SUPABASE_URL } from '../config';
import { sendAgainIfLost } from '../unsent/lostAnswer';
import { getOwnClient, whoAsks } from '../supabaseData';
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
  /** How long others may keep a copy. */
  cacheSeconds?: number;
  /** From 0 to 1. */
  onProgress?: (part: number) => void;
}

const ALREADY_THERE = 409;
/** A bad signal may take a file and never answer. As long as some of it goes out, it may take its time. */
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
  const { data, error } = await getOwnClient().auth.getSession();
  if (isAuthRetryableFetchError(error)) {
    throw new TypeError('Network request failed: the session could not be renewed');
  }
  const token = data.session?.access_token;
  if (!token) throw new Error('Not signed in to complete this action — please log out and back in.');
  const asker = whoAsks();
  const place = [bucket, ...path.split('/')].map(encodeURIComponent).join('/');
  const headers = {
    authorization: `Bearer ${token}`,
    apikey: SUPABASE_ANON_KEY,
    'content-type': mimeType,
    'cache-control': `max-age=${cacheSeconds}`,
    'x-upsert': 'false',
  };
  // With tries of its own, it takes none from what is saved with the file.
  const answer = await sendAgainIfLost(async () => {
    const request = { url: `${SUPABASE_URL}/storage/v1/object/${place}`, uri, headers };
    const answer = await unlessItStops(onProgress, request);
    if (isForeign(answer))
      throw new TypeError(`Network request failed: ${answer.status} from a foreign server`);
    return answer;
  });
  // What follows on it would happen in the name of whoever signs in next.
  if (whoAsks() !== asker) throw new DOMException('Signed out', 'AbortError');
  if (answer.status < 300) {
    // Other files are too large to stay on the device.
    if (mimeType.startsWith('image/')) rememberSent(bucket, path, uri);
    return;
  }
  const refusal = readRefusal(answer.body);
  if (answer.status === ALREADY_THERE || refusal.statusCode === String(ALREADY_THERE)) return;
  throw Object.assign(new Error(refusal.message ?? `The file was refused (${answer.status})`), {
    status: answer.status,
  });
}

/** The page of a hotspot that wants a sign-in, or of a gateway whose server is down. It may call itself a success. */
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
