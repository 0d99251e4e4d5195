/*
 * Keeps the state of one resuscitation: a clock that ticks each second, a countdown that an
 * accepted dose starts afresh, and a growing list of steps. The handlers go through log, which
 * adds a step to that list and passes the same step to the protocol session begun on mount. The
 * dose count and the wording of a CPR tap are derived from the list. Ending turns the list into a
 * narrative, while unmounting merely leaves the session.
 */
import { useEffect, useRef, useState } from 'react';
import { Vibration } from 'react-native';

import { beginProtocol, endProtocol, leaveProtocol, logStep } from '@/contexts/charts/protocols';
import { showAlert } from '@/services/alert';
import { serverNow } from '@/services/serverClock';

import { buildAutoNarrative, type ProtocolStep, type StepType } from './protocolSteps';

export const EPI_SECONDS = 180;
const DUE_BUZZ_MS = [0, 500, 200, 500, 200, 500];
const DOUBLE_TAP_MS = 1_000;

const secondsSince = (start: number, now: number) => Math.max(0, Math.floor((now - start) / 1000));

/** The clock, the countdown to the next dose and the log of one resuscitation. */
export function useCardiacArrest(chartId: string) {
  const [startedAt] = useState(Date.now);
  const [now, setNow] = useState(startedAt);
  const [steps, setSteps] = useState<ProtocolStep[]>([]);
  const [isCprRunning, setCprRunning] = useState(false);
  const [lastEpiAt, setLastEpiAt] = useState<number | null>(null);
  const session = useRef('');
  // Starting at 0 could swallow a first tap while performance.now() is still below 1,000. From
  // -1,000, a tap at 300 lies 1,300 ms after the last one and counts.
  const tappedAt = useRef({ cpr: -DOUBLE_TAP_MS, epi: -DOUBLE_TAP_MS });

  const remaining = lastEpiAt === null ? 0 : EPI_SECONDS - secondsSince(lastEpiAt, now);

  useEffect(() => {
    const timer = setInterval(() => setNow(Date.now()), 1000);
    return () => clearInterval(timer);
  }, []);

  useEffect(() => {
    if (lastEpiAt === null) return;
    const timer = setInterval(() => {
      // Compares clock times instead of counting ticks, so late or skipped ticks don't stretch the
      // 180 seconds.
      if (secondsSince(lastEpiAt, Date.now()) < EPI_SECONDS) return;
      clearInterval(timer);
      setLastEpiAt(null);
      Vibration.vibrate(DUE_BUZZ_MS);
      showAlert('⚠️ Epi Due', 'Consider next dose of Epinephrine.', [{ text: 'Acknowledged' }]);
    }, 1000);
    return () => clearInterval(timer);
  }, [lastEpiAt]);

  useEffect(() => {
    const id = (session.current = beginProtocol(chartId, 'cardiac_arrest'));
    return () => leaveProtocol(id);
  }, [chartId]);

  /** A gloved finger easily taps twice. The second tap must not log another dose, or pause CPR that has just begun. */
  function isSecondTap(button: 'cpr' | 'epi'): boolean {
    const at = performance.now();
    // A refused tap leaves the stored time alone: after a tap at 0 ms, one at 900 is dropped and
    // one at 1,100 counts.
    if (at - tappedAt.current[button] < DOUBLE_TAP_MS) return true;
    tappedAt.current[button] = at;
    return false;
  }

  function log(type: StepType, detail?: string) {
    // Both ends of the elapsed time come from the device's clock, so its difference from the
    // server's clock doesn't distort it.
    const at = Date.now();
    const step: ProtocolStep = {
      type,
      timestamp: serverNow(),
      elapsedSeconds: secondsSince(startedAt, at),
      ...(detail !== undefined && { detail }),
    };
    setSteps((logged) => [...logged, step]);
    logStep(session.current, step);
  }

  return {
    elapsed: secondsSince(startedAt, now),
    steps,
    isCprRunning,
    epi: {
      isActive: lastEpiAt !== null,
      secondsRemaining: Math.max(0, remaining),
      doses: steps.filter(({ type }) => type === 'epi_given').length,
    },
    log,
    toggleCpr() {
      if (isSecondTap('cpr')) return;
      // Looks in the log, not at isCprRunning, because a pause and ROSC both leave that false.
      // Start, pause, start gives cpr_started, cpr_paused, cpr_resumed.
      const hasBegun = steps.some(({ type }) => type === 'cpr_started');
      log(isCprRunning ? 'cpr_paused' : hasBegun ? 'cpr_resumed' : 'cpr_started');
      setCprRunning(!isCprRunning);
    },
    giveEpi() {
      if (isSecondTap('epi')) return;
      log('epi_given');
      const at = Date.now();
      setLastEpiAt(at);
      setNow(at);
    },
    confirmRosc() {
      setCprRunning(false);
      setLastEpiAt(null);
      log('rosc');
    },
    end: () => endProtocol(session.current, buildAutoNarrative(steps)),
  };
}
