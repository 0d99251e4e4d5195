import { Directory, File, Paths } from 'expo-file-system';
import { shareAsync } from 'expo-sharing';

const FOLDER = 'sentrova-saved-images';

export async function shareImage(address: string, name: string): Promise<void> {
  const isRemote = /^https?:\/\//.test(address);
  await shareAsync(isRemote ? await download(address, name) : address);
}

async function download(address: string, name: string): Promise<string> {
  const folder = new Directory(Paths.cache, FOLDER);
  folder.create({ intermediates: true, idempotent: true });
  const file = await File.downloadFileAsync(address, new File(folder, name), { idempotent: true });
  return file.uri;
}
