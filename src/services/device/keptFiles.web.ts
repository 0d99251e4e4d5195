/** When it was put there, in a header of its own. */
const KEPT_AT = 'kept-at';

/** Picked files last as long as the page. Those that a feature keeps on its shelf stay until it forgets them. */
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
    /** Where the file can be read for as long as the page is there; null when it isn't kept. */
    async find(name: string): Promise<string | null> {
      const kept = await (await caches.open(cacheName)).match(addressOf(name));
      return kept ? URL.createObjectURL(await kept.blob()) : null;
    },
    async forget(name: string): Promise<void> {
      await (await caches.open(cacheName)).delete(addressOf(name));
    },
    /** The names of those that have lain there since before this moment. */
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
