import { AudioModule, type AudioRecorder, type RecordingOptions } from 'expo-audio';
import { createRecordingOptions } from 'expo-audio/build/utils/options';

export function makeSoundRecorder(options: RecordingOptions): AudioRecorder {
  // eslint-disable-next-line import/namespace -- the rule reads the browser's side
  return new AudioModule.AudioRecorder(createRecordingOptions(options));
}
