/** Picked files last as long as the page. Those that a feature keeps on its shelf stay until it forgets them. */
export function keptFiles(shelf: string) {
  const cacheName = `kept-${shelf}`;
  const addressOf = (name: string) => `/kept/${encodeURIComponent(name)}`;

  return {
    async keep(name: string, uri: string): Promise<void> {
      const { body, headers } = await fetch(uri);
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
    async forgetAll(): Promise<void> {
      await caches.delete(cacheName);
    },
  };
}
