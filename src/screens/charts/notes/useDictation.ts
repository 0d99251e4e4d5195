import { useEffect, useRef, useState } from 'react';

import type { ChartTextColumn } from '@/api/charts/chart';
import { transcribe } from '@/api/charts/dictation';
import { explainError, messageOf } from '@/lib/text/errorText';
import { showAlert } from '@/services/alert';
import type { AlertButton } from '@/services/alertQueue';
import { dropLocalFile } from '@/services/device/localFile';
import type { SoundRecording } from '@/services/device/microphone';

/** A tap by accident. */
const SHORTEST_MS = 800;

/** The editor shows without it, and has it before anybody speaks. */
const loadMicrophone = () => import('@/services/device/microphone');

export type DictationPhase = 'ready' | 'recording' | 'transcribing';

interface Dictation {
  phase: DictationPhase;
  start: () => void;
  stop: () => void;
}

/** Records while a button is held, and hands over what was said. Leaving the screen ends the recording as a release does. */
export function useDictation(
  fieldContext: ChartTextColumn,
  onTranscription: (transcript: string) => void,
): Dictation {
  const [phase, setPhase] = useState<DictationPhase>('ready');
  const isStarting = useRef(false);
  const isHeld = useRef(false);
  const isClosed = useRef(false);
  const running = useRef<{ recording: SoundRecording; startedAt: number } | null>(null);

  async function start() {
    isHeld.current = true;
    if (isStarting.current || running.current) return;
    isStarting.current = true;
    try {
      const { mayRecord, recordSound } = await loadMicrophone();
      if (!(await mayRecord())) {
        showAlert('Permission Required', 'Microphone access is needed for voice-to-text.');
        return;
      }
      const recording = await recordSound();
      running.current = { recording, startedAt: Date.now() };
      setPhase('recording');
      // The system's question about the microphone takes the finger away.
      if (isClosed.current || !isHeld.current) void stop();
    } catch (error) {
      console.warn('[VoiceRecordButton]', messageOf(error));
      showAlert('Recording Error', 'Could not start recording. Please try again.');
    } finally {
      isStarting.current = false;
    }
  }

  async function stop() {
    isHeld.current = false;
    if (!running.current) return;
    const { recording, startedAt } = running.current;
    const isTap = Date.now() - startedAt < SHORTEST_MS;
    running.current = null;
    setPhase(isTap ? 'ready' : 'transcribing');
    try {
      const uri = await recording.stop();
      if (isTap) return dropLocalFile(uri);
      await write(uri);
    } catch (error) {
      tell(error);
    } finally {
      setPhase('ready');
    }
  }

  /** Nobody needs to say it again because an answer got lost. */
  async function write(uri: string) {
    setPhase('transcribing');
    try {
      const transcript = await transcribe(uri, fieldContext);
      if (transcript) onTranscription(transcript);
    } catch (error) {
      tell(error, [
        { text: 'Discard', style: 'cancel', onPress: () => dropLocalFile(uri) },
        { text: 'Try again', onPress: () => void write(uri) },
      ]);
    } finally {
      setPhase('ready');
    }
  }

  function tell(error: unknown, buttons?: AlertButton[]) {
    console.warn('[VoiceRecordButton]', messageOf(error));
    showAlert('Transcription Error', explainError(error, 'Something went wrong'), buttons);
  }

  const stopRef = useRef(stop);
  useEffect(() => {
    stopRef.current = stop;
  });
  useEffect(() => {
    isClosed.current = false;
    loadMicrophone().catch(() => {});
    return () => {
      isClosed.current = true;
      void stopRef.current();
    };
  }, []);

  return { phase, start: () => void start(), stop: () => void stop() };
}
