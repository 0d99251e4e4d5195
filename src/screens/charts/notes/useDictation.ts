import { useEffect, useRef, useState } from 'react';

import type { ChartTextColumn } from '@/api/charts/chart';
import { dictate, dictations } from '@/contexts/charts/dictations';
import type { AccountId } from '@/lib/ids';
import { explainError, messageOf } from '@/lib/text/errorText';
import { showAlert } from '@/services/alert';
import { dropLocalFile } from '@/services/device/localFile';
import type { SoundRecording } from '@/services/device/microphone';

/** A shorter recording comes from an accidental tap. */
const SHORTEST_MS = 800;

/** The microphone's code is loaded separately, so that the editor opens without waiting for it. */
const loadMicrophone = () => import('@/services/device/microphone');

export type DictationPhase = 'ready' | 'recording' | 'transcribing';

interface Running {
  recording: SoundRecording;
  startedAt: number;
  writer: AccountId | null;
}

interface Dictation {
  phase: DictationPhase;
  start: () => void;
  stop: () => void;
}

/** Records while a button is held, and adds what was said to a text. Leaving the screen ends the recording as a release does. */
export function useDictation(chartId: string, column: ChartTextColumn): Dictation {
  const [phase, setPhase] = useState<DictationPhase>('ready');
  const isStarting = useRef(false);
  const isHeld = useRef(false);
  const isClosed = useRef(false);
  const running = useRef<Running>(null);

  async function start() {
    isHeld.current = true;
    if (isStarting.current || running.current) return;
    isStarting.current = true;
    const writer = dictations.writer();
    try {
      const { mayRecord, recordSound } = await loadMicrophone();
      if (!(await mayRecord())) {
        showAlert('Permission Required', 'Microphone access is needed for voice-to-text.');
        return;
      }
      const recording = await recordSound();
      running.current = { recording, startedAt: Date.now(), writer };
      setPhase('recording');
      // The user lets go of the button to answer the system's question about the microphone.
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
    const { recording, startedAt, writer } = running.current;
    const isTap = Date.now() - startedAt < SHORTEST_MS;
    running.current = null;
    setPhase(isTap ? 'ready' : 'transcribing');
    try {
      const uri = await recording.stop();
      if (isTap) dropLocalFile(uri);
      else await dictate({ chartId, column }, uri, writer);
    } catch (error) {
      console.warn('[VoiceRecordButton]', messageOf(error));
      showAlert('Transcription Error', explainError(error, 'Something went wrong'));
    } finally {
      setPhase('ready');
    }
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
