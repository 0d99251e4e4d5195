/** The header that says when a file was stored. */
const KEPT_AT = 'kept-at';

/**
 * Files that a feature keeps in the browser, on a shelf of its own, until it forgets them. Picked files last only as long as
 * the page.
 */
export function keptFiles(shelf: string) {
  const cacheName = `kept-${shelf}`;
  const addressOf = (name: string) => `/kept/${encodeURIComponent(name)}`;

  return {
    async keep(name: string, uri: string): Promise<void> {
      const { body, headers: given } = await fetch(uri);
      const headers = new Headers(given);
      headers.set(KEPT_AT, String(Date.now()));
      await (await caches.open(cacheName)).put(addressOf(name), new Response(body, { headers }));
    },
    /** The file's address, which is valid as long as the page is open. Null when there is no such file. */
    async find(name: string): Promise<string | null> {
      const kept = await (await caches.open(cacheName)).match(addressOf(name));
      return kept ? URL.createObjectURL(await kept.blob()) : null;
    },
    async forget(name: string): Promise<void> {
      await (await caches.open(cacheName)).delete(addressOf(name));
    },
    /** The names of the files that were stored before this moment. */
    async listBefore(moment: number): Promise<string[]> {
      const cache = await caches.open(cacheName);
      const files = await Promise.all(
        (await cache.keys()).map(async (request) => ({
          name: decodeURIComponent(new URL(request.url).pathname.slice(addressOf('').length)),
          keptAt: Number((await cache.match(request))?.headers.get(KEPT_AT) ?? Infinity),
        })),
      );
      return files.filter(({ keptAt }) => keptAt < moment).map(({ name }) => name);
    },
  };
}
