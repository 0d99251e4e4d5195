import { getDataClient } from '../supabaseData';

const VALID_SECONDS = 60 * 60;
/** A link is renewed before it expires, so that no download breaks off. */
const USED_MS = 50 * 60_000;

const links = new Map<string, { url: Promise<string>; until: number }>();

/**
 * An address under which a private file can be read for a while. It is reused until shortly before it expires, so that
 * pictures stay cached.
 */
export function signedLink(bucket: string, path: string): Promise<string> {
  const key = `${bucket}/${path}`;
  const known = links.get(key);
  if (known && known.until > Date.now()) return known.url;
  const url = linkForOthers(bucket, path);
  links.set(key, { url, until: Date.now() + USED_MS });
  url.catch(() => links.delete(key));
  return url;
}

/** Shows a file that was sent from this device without downloading it again. */
export function rememberSent(bucket: string, path: string, uri: string): void {
  links.set(`${bucket}/${path}`, { url: Promise.resolve(uri), until: Date.now() + USED_MS });
}

/** Call this when a link doesn't open any more, so that the next one is new. */
export function forgetSignedLink(bucket: string, path: string): void {
  links.delete(`${bucket}/${path}`);
}

/**
 * An address for opening a file outside the app. It always comes from the server, since no other app may read the files of
 * this one.
 */
export async function linkForOthers(bucket: string, path: string): Promise<string> {
  const { data, error } = await getDataClient().storage.from(bucket).createSignedUrl(path, VALID_SECONDS);
  if (error) throw error;
  return data.signedUrl;
}

export async function forgetSignedLinks(): Promise<void> {
  links.clear();
}
