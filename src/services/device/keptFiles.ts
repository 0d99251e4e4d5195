import { Directory, File, Paths } from 'expo-file-system';

/**
 * Picked files lie in a cache that the system empties. Those that a feature keeps on its shelf stay until it forgets
 * them.
 */
export function keptFiles(shelf: string) {
  const folder = () => new Directory(Paths.document, 'kept', shelf);

  return {
    async keep(name: string, uri: string): Promise<void> {
      folder().create({ intermediates: true, idempotent: true });
      // If the app ends in the middle of it, half a file must not pass for a whole one.
      const copy = new File(folder(), `${name}.part`);
      await new File(uri).copy(copy, { overwrite: true });
      await copy.move(new File(folder(), name), { overwrite: true });
    },
    /** Where the file lies during this run of the app; null when it isn't there. */
    async find(name: string): Promise<string | null> {
      const file = new File(folder(), name);
      return file.exists ? file.uri : null;
    },
    async forget(name: string): Promise<void> {
      const file = new File(folder(), name);
      if (file.exists) file.delete();
    },
    /** The names of those that have lain there since before this moment. */
    async listBefore(moment: number): Promise<string[]> {
      const files = folder().exists ? folder().list() : [];
      return files
        .filter((file) => file instanceof File && (file.modificationTime ?? Infinity) < moment)
        .map(({ name }) => name);
    },
  };
}
