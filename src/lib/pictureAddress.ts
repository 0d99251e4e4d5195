/** Addresses of pictures may lack "https:", without which a phone can't load them. */
export function pictureAddress(url: string | null | undefined): string | undefined {
  return url ? url.replace(/^\/\//, 'https://') : undefined;
}
