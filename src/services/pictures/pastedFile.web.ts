/** Makes a blob of a pasted picture, which serves as a file in a browser. */
export async function keepPastedPicture(base64: string): Promise<string> {
  const picture = await fetch(`data:image/png;base64,${base64}`);
  return URL.createObjectURL(await picture.blob());
}
