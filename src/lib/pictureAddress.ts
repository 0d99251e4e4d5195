/** Pictures of people have addresses that leave out how they are fetched. */
export function pictureAddress(url: string | null | undefined): string | undefined {
  return url ? url.replace(/^\/\//, 'https://') : undefined;
}
