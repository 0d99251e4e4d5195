/** A browser reads a picture from its text. */
export async function keepPastedPicture(dataUri: string): Promise<string> {
  return dataUri;
}
