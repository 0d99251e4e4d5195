import { openLocalFile } from '@/services/device/localFile';
import { invokeEdgeFunction } from '@/services/supabaseData';

import type { ChartTextColumn } from './chart';

interface Transcription {
  cleaned?: string | null;
  transcript?: string | null;
  error?: string;
}

/** What was said in a recording, as a text for this column. */
export async function transcribe(uri: string, fieldContext: ChartTextColumn): Promise<string> {
  const audioBase64 = await (await openLocalFile(uri)).readBase64();
  const { data, error } = await invokeEdgeFunction<Transcription | string>('chart-ai-assist', {
    body: {
      action: 'transcribe_and_clean',
      payload: { audioBase64, mimeType: 'audio/mp4', fieldContext },
    },
  });
  if (error) throw new Error((error as Error).message || 'Transcription failed');
  const answer = typeof data === 'string' ? (JSON.parse(data) as Transcription) : data;
  if (answer?.error) throw new Error(answer.error);
  return answer?.cleaned ?? answer?.transcript ?? '';
}
