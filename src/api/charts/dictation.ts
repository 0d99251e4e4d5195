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
  const recording = await openLocalFile(uri);
  const audioBase64 = await recording.readBase64();
  // Without the codec, which a browser names after the type.
  const mimeType = recording.type?.split(';')[0] || 'audio/mp4';
  const { data, error } = await invokeEdgeFunction<Transcription | string>('chart-ai-assist', {
    body: {
      action: 'transcribe_and_clean',
      payload: { audioBase64, mimeType, fieldContext },
    },
  });
  if (error) throw new Error((error as Error).message || 'Transcription failed');
  const answer = typeof data === 'string' ? (JSON.parse(data) as Transcription) : data;
  if (answer?.error) throw new Error(answer.error);
  return answer?.cleaned ?? answer?.transcript ?? '';
}
