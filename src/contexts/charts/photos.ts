import { fetchChartAttachments } from '@/api/charts/attachments';
import { updateChart } from '@/api/charts/chart';
import { uploadChartPicture, type ChartPicture } from '@/api/charts/uploadPicture';
import { randomUuid } from '@/lib/randomUuid';
import { messageOf } from '@/lib/text/errorText';
import { changed } from '@/services/data/reads';
import { draftFiles } from '@/services/unsent/drafts';
import { keptUntilSent } from '@/services/unsent/keptUntilSent';
import type { LocalMedia } from '@/services/pictures/media';
import { UnopenedPicture } from '@/services/pictures/preparePicture';

import { tellLostPhoto, tellNotInChart } from './tellNotInChart';

/** A photo for a chart that the server already has. */
interface UnsentPhoto {
  id: string;
  chartId: string;
  takenAt: number;
  /** The photo's name among the files of drafts. */
  file: string;
  /** Missing for the photo that identifies an unknown patient. */
  attached?: Omit<LocalMedia, 'uri'> & { category: string };
  /** How often the phone could not open it. */
  unopened?: number;
}

/**
 * How often a photo may fail to open before it counts as broken. These tries take some twenty minutes, so a phone that was
 * only short of memory should have opened it by then.
 */
const TRIES_TO_OPEN = 50;

/** The photos that wait to be uploaded. A completed chart accepts them once somebody has reopened it. */
export const photos = keptUntilSent<UnsentPhoto>({
  kind: 'photo',
  tag: '[Photos]',
  deliver,
  onRefused: (id, error) => tellNotInChart(id, photos.find(id)!.chartId, error),
});

/**
 * Uploads the photo of an unknown patient while the crew already works in the chart, if need be after the next start of the
 * app.
 */
export function sendUnknownPhoto(chartId: string, file: string): void {
  const id = randomUuid();
  photos.keep(id, { id, chartId, takenAt: Date.now(), file });
  void photos.send(id);
}

/**
 * Keeps a copy of a picture while somebody attaches it to a chart. If the app ends or the user is signed out meanwhile, the
 * copy is uploaded later by itself. The returned function drops the copy, and returns whether it hadn't been uploaded yet.
 */
export async function keepWhileAttached(attachment: ChartPicture): Promise<() => boolean> {
  const { id, chartId, takenAt, category, picture } = attachment;
  const { uri, ...kind } = picture;
  const file = `attached ${id}`;
  try {
    await draftFiles.keep(file, uri);
    photos.keep(id, { id, chartId, takenAt, file, attached: { ...kind, category } });
  } catch (error) {
    console.warn('[Photos] not kept:', messageOf(error));
    return () => true;
  }
  return () => {
    const isWaiting = photos.find(id) !== undefined;
    photos.drop(id);
    void draftFiles.forget(file).catch(() => {});
    return isWaiting;
  };
}

async function deliver(photo: UnsentPhoto): Promise<void> {
  const uri = await draftFiles.find(photo.file);
  const isSent = uri !== null && (await uploadUnlessBroken(photo, uri));
  if (!isSent && !(await hasArrived(photo))) {
    // If the user has signed out meanwhile, they are told when they are back.
    if (photos.find(photo.id) !== photo) return;
    tellLostPhoto(photo.chartId, uri ? "can't be opened" : 'is no longer on this phone');
  }
  photos.drop(photo.id);
  await draftFiles.forget(photo.file);
  changed('charts', photo.chartId);
}

/** False if the photo has failed to open so often that it counts as broken. */
async function uploadUnlessBroken(photo: UnsentPhoto, uri: string): Promise<boolean> {
  try {
    await upload(photo, uri);
    return true;
  } catch (error) {
    if (!(error instanceof UnopenedPicture)) throw error;
    const unopened = (photo.unopened ?? 0) + 1;
    if (unopened >= TRIES_TO_OPEN) return false;
    if (photos.find(photo.id) === photo) photos.keep(photo.id, { ...photo, unopened });
    throw error;
  }
}

/** Whether the server has the photo already: another browser tab may have uploaded it and removed the file. */
async function hasArrived({ id, chartId }: UnsentPhoto): Promise<boolean> {
  return (await fetchChartAttachments(chartId)).some((attachment) => attachment.id === id);
}

async function upload({ id, chartId, takenAt, attached }: UnsentPhoto, uri: string): Promise<void> {
  const { category, ...file } = attached ?? UNKNOWN_PATIENT;
  const path = await uploadChartPicture({
    id,
    chartId,
    takenAt,
    category,
    picture: { uri, ...file },
    uploadedBy: photos.writer(),
  });
  if (!attached) await updateChart(chartId, { unknown_photo_url: path });
}

const UNKNOWN_PATIENT = { category: 'patient_id', mimeType: 'image/jpeg', name: 'unknown.jpg' };
