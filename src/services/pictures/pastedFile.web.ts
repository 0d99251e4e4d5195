/** A browser's files are blobs. */
export async function keepPastedPicture(base64: string): Promise<string> {
  const picture = await fetch(`data:image/png;base64,${base64}`);
  return URL.createObjectURL(await picture.blob());
}
