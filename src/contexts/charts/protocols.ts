import {
  appendProtocolEvent,
  endProtocolSession,
  logProtocolOpened,
  startProtocolSession,
  type ProtocolEvent,
} from '@/api/charts/protocolSessions';
import { randomUuid } from '@/lib/randomUuid';
import { keptUntilSent, type Outcome } from '@/services/unsent/keptUntilSent';
import { serverNow } from '@/services/serverClock';

import { tellNotInChart } from './tellNotInChart';

/** A protocol as the phone has recorded it, until the server has all of it. */
interface Recording {
  chartId: string;
  protocolType: string;
  startedAt: string;
  isStarted: boolean;
  steps: ProtocolEvent[];
  sentSteps: number;
  /** Once it is over. */
  end?: { narrative: string; at: string };
}

/** The record that somebody has opened a privacy-sensitive protocol, which tells its readers that this is logged. */
interface Opening {
  chartId: string;
  protocol: string;
}

export const recordings = keptUntilSent<Recording>({
  kind: 'protocol',
  tag: '[CardiacArrestWizard]',
  deliver,
  onRefused(id, error) {
    if (!openProtocols.has(id)) tellNotInChart(id, recordings.find(id)!.chartId, error);
  },
});
/** The protocols that are open on a screen, so that more steps may come. */
const openProtocols = new Set<string>();

export const openings = keptUntilSent<Opening>({
  kind: 'opening',
  tag: '[Protocols]',
  async deliver({ chartId, protocol }, id) {
    await logProtocolOpened(chartId, protocol, id);
    openings.drop(id);
  },
  // The chart may have been deleted.
  onRefused: (id) => openings.drop(id),
});

export function logOpening(chartId: string, protocol: string): void {
  const id = randomUuid();
  openings.keep(id, { chartId, protocol });
  void openings.send(id);
}

export function beginProtocol(chartId: string, protocolType: string): string {
  const id = randomUuid();
  const startedAt = serverNow();
  openProtocols.add(id);
  recordings.keep(id, { chartId, protocolType, startedAt, isStarted: false, steps: [], sentSteps: 0 });
  void recordings.send(id);
  return id;
}

export function logStep(id: string, step: ProtocolEvent): void {
  const recording = recordings.find(id);
  if (!recording) return;
  recordings.keep(id, { ...recording, steps: [...recording.steps, step] });
  void recordings.send(id);
}

/** Ends a protocol, even if the server can only be told later. If the server refuses, the protocol goes on. */
export async function endProtocol(id: string, narrative: string): Promise<Outcome> {
  const recording = recordings.find(id);
  if (!recording) return { refused: null };
  recordings.keep(id, { ...recording, end: { narrative, at: serverNow() } });
  const outcome = await recordings.send(id);
  if (typeof outcome === 'string') return outcome;
  const ended = recordings.find(id);
  if (ended && openProtocols.has(id)) recordings.keep(id, { ...ended, end: undefined });
  return outcome;
}

/** Call this when the protocol's screen has closed. Steps that were logged are still sent. */
export function leaveProtocol(id: string): void {
  openProtocols.delete(id);
  void recordings.send(id);
}

async function deliver(asKept: Recording, id: string): Promise<void> {
  let recording: Recording | undefined = asKept;
  if (!recording.isStarted) {
    await startProtocolSession(recording, id);
    mark({ isStarted: true });
  }
  while (recording && recording.sentSteps < recording.steps.length) {
    await appendProtocolEvent(id, recording.steps[recording.sentSteps]!);
    mark({ sentSteps: recording.sentSteps + 1 });
  }
  // If the user has signed out meanwhile, the protocol waits until they are back.
  if (!recording) return;
  if (recording.end) await endProtocolSession(id, recording.end.narrative, recording.end.at);
  else if (openProtocols.has(id)) return;
  recordings.drop(id);

  /** Changes the recording as it is now, since steps may have been added meanwhile. */
  function mark(changes: Partial<Recording>): void {
    const latest = recordings.find(id);
    if (latest) recordings.keep(id, { ...latest, ...changes });
    recording = recordings.find(id);
  }
}
