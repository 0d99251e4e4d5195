import {
  appendProtocolEvent,
  endProtocolSession,
  logProtocolOpened,
  startProtocolSession,
  type ProtocolEvent,
} from '@/api/charts/protocolSessions';
import type { AccountId } from '@/lib/ids';
import { randomUuid } from '@/lib/randomUuid';
import { createQueues } from '@/lib/state/createQueue';
import { messageOf } from '@/lib/text/errorText';
import { serverNow } from '@/services/serverClock';
import { isRefused, unsentWork } from '@/services/unsentWork';

const TRIED_AGAIN_MS = 30_000;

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

/** Somebody has looked at a protocol that tells them so. */
interface Opening {
  chartId: string;
  protocol: string;
}

export type Sent = 'sent' | 'kept' | 'refused';

const recordings = new Map<string, Recording>();
const openings = new Map<string, Opening>();
/** On a screen: more steps may come. */
const running = new Set<string>();
const inTurn = createQueues();
let phone: ReturnType<typeof unsentWork<Recording>> | null = null;
let openedOnPhone: ReturnType<typeof unsentWork<Opening>> | null = null;
let retry: ReturnType<typeof setTimeout> | undefined;

export function beginProtocol(chartId: string, protocolType: string): string {
  const id = randomUuid();
  const startedAt = serverNow();
  running.add(id);
  change(id, { chartId, protocolType, startedAt, isStarted: false, steps: [], sentSteps: 0 });
  void send(id);
  return id;
}

export function logStep(id: string, step: ProtocolEvent): void {
  const recording = recordings.get(id);
  if (!recording) return;
  change(id, { ...recording, steps: [...recording.steps, step] });
  void send(id);
}

/** Ends it for good, also when the server hears of that only later. After a refusal it goes on. */
export async function endProtocol(id: string, narrative: string): Promise<Sent> {
  const recording = recordings.get(id);
  if (!recording) return 'refused';
  change(id, { ...recording, end: { narrative, at: serverNow() } });
  const sent = await send(id);
  const ended = recordings.get(id);
  if (sent === 'refused' && ended && running.has(id)) change(id, { ...ended, end: undefined });
  return sent;
}

/** Its screen has closed. What was logged is still sent. */
export function leaveProtocol(id: string): void {
  running.delete(id);
  void send(id);
}

export function logOpening(chartId: string, protocol: string): void {
  const id = randomUuid();
  openings.set(id, { chartId, protocol });
  openedOnPhone?.keep(id, { chartId, protocol });
  void sendOpening(id);
}

async function sendOpening(id: string): Promise<void> {
  const { chartId, protocol } = openings.get(id)!;
  try {
    await logProtocolOpened(chartId, protocol, id);
  } catch (error) {
    console.warn('[Protocols] not logged:', messageOf(error));
    // Its chart may be gone.
    if (!isRefused(error)) return tryAgain();
  }
  openings.delete(id);
  openedOnPhone?.drop(id);
}

export function sendProtocols(): void {
  for (const id of openings.keys()) void sendOpening(id);
  for (const id of recordings.keys()) void send(id);
}

/** Begins with what this person has left unsent on this phone. Call what it returns once they are gone. */
export function followProtocols(writer: AccountId): () => void {
  const own = (phone = unsentWork<Recording>(writer, 'protocol'));
  const opened = (openedOnPhone = unsentWork<Opening>(writer, 'opening'));
  void Promise.all([own.readAll(), opened.readAll()]).then(([unsent, unlogged]) => {
    if (phone !== own) return;
    for (const [id, opening] of unlogged) openings.set(id, opening);
    for (const [id, recording] of unsent) if (!recordings.has(id)) recordings.set(id, recording);
    sendProtocols();
  });
  return () => {
    phone = openedOnPhone = null;
    clearTimeout(retry);
    openings.clear();
    recordings.clear();
    running.clear();
  };
}

/** Steps reach the server one after the other, in their order. */
function send(id: string): Promise<Sent> {
  return inTurn(id, async () => {
    try {
      await deliver(id);
      return 'sent';
    } catch (error) {
      console.warn('[CardiacArrestWizard] not sent yet:', messageOf(error));
      if (isRefused(error)) return 'refused';
      tryAgain();
      return 'kept';
    }
  });
}

function tryAgain(): void {
  clearTimeout(retry);
  retry = setTimeout(sendProtocols, TRIED_AGAIN_MS);
}

async function deliver(id: string): Promise<void> {
  let recording = recordings.get(id);
  if (!recording) return;
  if (!recording.isStarted) {
    await startProtocolSession(recording, id);
    mark({ isStarted: true });
  }
  while (recording && recording.sentSteps < recording.steps.length) {
    await appendProtocolEvent(id, recording.steps[recording.sentSteps]!);
    mark({ sentSteps: recording.sentSteps + 1 });
  }
  if (recording?.end) await endProtocolSession(id, recording.end.narrative, recording.end.at);
  else if (running.has(id)) return;
  recordings.delete(id);
  phone?.drop(id);

  /** Steps may have been added meanwhile, and whoever recorded it may be gone. */
  function mark(changes: Partial<Recording>): void {
    const latest = recordings.get(id);
    if (latest) change(id, { ...latest, ...changes });
    recording = recordings.get(id);
  }
}

function change(id: string, recording: Recording): void {
  recordings.set(id, recording);
  phone?.keep(id, recording);
}
