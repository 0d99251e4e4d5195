import { File, Paths } from 'expo-file-system';
import { shareAsync } from 'expo-sharing';

import { paperRequest } from './paperRequest';

/** Fetches a PDF that a server function writes, and offers it to the phone's other apps. */
export async function showPaper(name: string, query: Record<string, string>): Promise<void> {
  const { address, headers } = await paperRequest(name, query);
  const target = new File(Paths.cache, `${name}.pdf`);
  const file = await File.downloadFileAsync(address, target, { headers, idempotent: true });
  await shareAsync(file.uri, { mimeType: 'application/pdf', UTI: 'com.adobe.pdf' });
}
