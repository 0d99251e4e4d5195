import { Directory, File, Paths } from 'expo-file-system';

/**
 * Files that a feature keeps on the phone, on a shelf of its own, until it forgets them. Picked files lie in a cache that
 * the system may empty.
 */
export function keptFiles(shelf: string) {
  const folder = () => new Directory(Paths.document, 'kept', shelf);

  return {
    async keep(name: string, uri: string): Promise<void> {
      folder().create({ intermediates: true, idempotent: true });
      // If the app ends while it copies, half a file must not pass for a whole one.
      const copy = new File(folder(), `${name}.part`);
      await new File(uri).copy(copy, { overwrite: true });
      await copy.move(new File(folder(), name), { overwrite: true });
    },
    /** The file's address, which is valid until the app ends. Null when there is no such file. */
    async find(name: string): Promise<string | null> {
      const file = new File(folder(), name);
      return file.exists ? file.uri : null;
    },
    async forget(name: string): Promise<void> {
      const file = new File(folder(), name);
      if (file.exists) file.delete();
    },
    /** The names of the files that were stored before this moment. */
    async listBefore(moment: number): Promise<string[]> {
      const files = folder().exists ? folder().list() : [];
      return files
        .filter((file) => file instanceof File && (file.modificationTime ?? Infinity) < moment)
        .map(({ name }) => name);
    },
  };
}
