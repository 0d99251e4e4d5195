import type { AudioRecorder, RecordingOptions } from 'expo-audio';
import { AudioRecorderWeb } from 'expo-audio/build/AudioRecorder.web';

export function makeSoundRecorder({ web }: RecordingOptions): AudioRecorder {
  return new AudioRecorderWeb(web as Partial<RecordingOptions>) as unknown as AudioRecorder;
}
