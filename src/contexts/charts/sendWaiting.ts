import { treatmentDetails } from '@/api/charts/rules/treatmentText';
import type { Outcome } from '@/services/unsent/keptUntilSent';

import { dictations, tellAnew } from './dictations';
import { entries } from './entries';
import { notes } from './notes';
import { photos } from './photos';
import { recordings } from './protocols';
import type { UnsentEntry } from './unsentEntry';

/** The stores that keep charting on this phone until it is sent. */
export const charting = [entries, photos, recordings, dictations, notes];

/** How long the user waits for a chart's records to be sent. After that, they are still sent in the background. */
const PATIENCE_MS = 15_000;
/** How long the user waits for a chart's photos. */
const PHOTO_PATIENCE_MS = 6_000;
const after = (ms: number) => new Promise<'kept'>((resolve) => setTimeout(resolve, ms, 'kept'));

interface Left {
  /** What is still unsent, in words. Of what the server has refused, only dictations are listed. */
  records: string[];
  hasPhotos: boolean;
}

/** The message is shown to the user. */
export class NotSentYet extends Error {
  constructor(left: string[]) {
    super(`Still on this phone only: ${left.join(', ')}. Please try again once it is sent.`);
  }
}

/**
 * Sends what still waits on this phone for a chart that is to be completed or deleted. Records that fail are tried once
 * more. Returns what is still unsent.
 */
export async function sendWaiting(chartId: string): Promise<Left> {
  const sendingAll = Promise.all(idsOf(photos, chartId).map(photos.send));
  const sendingPhotos = Promise.race([after(PHOTO_PATIENCE_MS), sendingAll]);
  tellAnew(idsOf(dictations, chartId));
  const records = await sendRecords(chartId);
  await sendingPhotos;
  return { records, hasPhotos: idsOf(photos, chartId).length > 0 };
}

const textsOf = (chartId: string) => notes.findUnsent().filter((key) => key.startsWith(`${chartId}/`));

async function sendRecords(chartId: string): Promise<string[]> {
  const patience = after(PATIENCE_MS);
  async function isLeft(send: Kept['send'], id: string): Promise<boolean> {
    const sending = send(id).then((outcome) => (outcome === 'kept' ? send(id) : outcome));
    return (await Promise.race([patience, sending])) === 'kept';
  }
  const records = [
    ...idsOf(entries, chartId).map(async (id) => {
      const name = nameOf(entries.find(id)!);
      return (await isLeft(entries.send, id)) && name;
    }),
    ...idsOf(recordings, chartId).map(async (id) => (await isLeft(recordings.send, id)) && 'a protocol'),
  ];
  // Dictations come first, since they become part of the texts.
  await Promise.all(idsOf(dictations, chartId).map((id) => isLeft(dictations.send, id)));
  const left = await Promise.all([
    // A dictation that the server couldn't transcribe is listed too: its writer decides what becomes of it.
    idsOf(dictations, chartId).length > 0 && 'a dictation',
    ...records,
    ...textsOf(chartId).map(
      async (key) => (await isLeft(sendText, key)) && key.split('/')[1]!.replaceAll('_', ' '),
    ),
  ]);
  return left.filter((name) => name !== false);
}

async function sendText(key: string): Promise<Outcome> {
  if (await notes.send(key)) return 'sent';
  const refused = notes.find(key)?.refusal;
  return refused ? { refused } : 'kept';
}

interface Kept {
  items: { current(): Record<string, { chartId: string } | undefined> };
  send(id: string): Promise<Outcome>;
}

const idsOf = ({ items }: Kept, chartId: string) =>
  Object.entries(items.current()).flatMap(([id, item]) => (item?.chartId === chartId ? [id] : []));

function nameOf({ kind, steps }: UnsentEntry): string {
  if (steps.at(-1)!.act === 'delete') return 'a deletion';
  if (kind === 'vitals') return 'vital signs';
  const fields = Object.assign({}, steps[0]!.was, ...steps.map((step) => step.fields)) as object;
  return treatmentDetails(fields) || 'a treatment';
}
