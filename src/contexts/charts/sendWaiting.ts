import { entries } from './entries';
import { notes } from './notes';
import { photos } from './photos';
import { recordings } from './protocols';

const records = [entries, photos, recordings];
/** What keeps the work on charts on this phone until it is sent. */
export const charting = [...records, notes];

/**
 * A completed chart takes nothing any more: what waits here for it goes first, and once more if that failed. What can't be
 * sent goes on waiting.
 */
export async function sendWaiting(chartId: string): Promise<void> {
  await sendOnce(chartId);
  await sendOnce(chartId);
}

async function sendOnce(chartId: string): Promise<void> {
  const waiting = records.flatMap(({ items, send }) =>
    Object.entries(items.current()).flatMap(([id, item]) => (item?.chartId === chartId ? send(id) : [])),
  );
  const texts = notes.findUnsent().filter((key) => key.startsWith(`${chartId}/`));
  await Promise.all([...waiting, ...texts.map(notes.send)]);
}
