import { createAudioPlayer, setAudioModeAsync } from 'expo-audio';

import { isRecording } from './microphone';

/** Sounds once, also on a silenced phone and over other apps. */
export async function playDispatchAlert(): Promise<void> {
  await setAudioModeAsync({
    playsInSilentMode: true,
    interruptionMode: 'duckOthers',
    // Without it an iPhone ends the dictation that is going on.
    allowsRecording: isRecording(),
  });
  const player = createAudioPlayer(require('../../../assets/dispatch_alert.wav'));
  player.volume = 0.8;
  player.addListener('playbackStatusUpdate', ({ didJustFinish }) => {
    if (didJustFinish) player.remove();
  });
  player.play();
}
