import { createAudioPlayer, setAudioModeAsync } from 'expo-audio';

import { isRecording } from './microphone';

/** Nothing to do: a phone lets the app make a sound at any time. */
export function allowAlertSound(): () => void {
  return () => {};
}

/** Sounds once, also when the phone is silenced or another app plays something. */
export async function playDispatchAlert(): Promise<void> {
  await setAudioModeAsync({
    playsInSilentMode: true,
    interruptionMode: 'duckOthers',
    // Otherwise the sound would end a dictation on an iPhone.
    allowsRecording: isRecording(),
  });
  const player = createAudioPlayer(require('../../../assets/dispatch_alert.wav'));
  player.volume = 0.8;
  player.addListener('playbackStatusUpdate', ({ didJustFinish }) => {
    if (!didJustFinish) return;
    player.remove();
    // An Android app has 40 audio tracks, and only this gives the player's back.
    player.release();
  });
  player.play();
}
