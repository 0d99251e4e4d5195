import { RecordingPresets, requestRecordingPermissionsAsync, setAudioModeAsync } from 'expo-audio';

import { makeSoundRecorder } from './soundRecorder';

let isInUse = false;

export interface SoundRecording {
  /** Ends the recording and returns its file's address. */
  stop(): Promise<string>;
}

export async function mayRecord(): Promise<boolean> {
  return (await requestRecordingPermissionsAsync()).granted;
}

export function isRecording(): boolean {
  return isInUse;
}

export async function recordSound(): Promise<SoundRecording> {
  await setAudioModeAsync({ allowsRecording: true, playsInSilentMode: true });
  const quality = RecordingPresets.HIGH_QUALITY!;
  const recorder = makeSoundRecorder({ ...quality, web: { ...quality.web, mimeType: 'audio/mp4' } });
  await recorder.prepareToRecordAsync();
  recorder.record();
  isInUse = true;

  return {
    async stop() {
      isInUse = false;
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
