import { RecordingPresets, requestRecordingPermissionsAsync, setAudioModeAsync } from 'expo-audio';

import { makeSoundRecorder } from './soundRecorder';

const { HIGH_QUALITY } = RecordingPresets;

export interface SoundRecording {
  /** Ends it and gives the file's address. */
  stop(): Promise<string>;
}

export async function mayRecord(): Promise<boolean> {
  return (await requestRecordingPermissionsAsync()).granted;
}

export async function recordSound(): Promise<SoundRecording> {
  await setAudioModeAsync({ allowsRecording: true, playsInSilentMode: true });
  const recorder = makeSoundRecorder({
    ...HIGH_QUALITY!,
    web: { ...HIGH_QUALITY!.web, mimeType: 'audio/mp4' },
  });
  await recorder.prepareToRecordAsync();
  recorder.record();

  return {
    async stop() {
      try {
        await recorder.stop();
        if (!recorder.uri) throw new Error('No recording URI available');
        return recorder.uri;
      } finally {
        recorder.release();
        await setAudioModeAsync({ allowsRecording: false });
      }
    },
  };
}
