import type { AccountId } from '@/lib/ids';
import { createQueue } from '@/lib/state/createQueue';
import { openLocalFile } from '@/services/device/localFile';
import type { LocalMedia } from '@/services/pictures/media';
import { preparePicture } from '@/services/pictures/preparePicture';
import { uploadFile } from '@/services/pictures/uploadFile';

import { addAttachment, CHART_ATTACHMENTS } from './attachments';

export interface ChartPicture {
  /** The attachment's id. Sent again with the same id and time, the picture stays one attachment. */
  id: string;
  chartId: string;
  category: string;
  /** In milliseconds: it names the file. */
  takenAt: number;
  picture: LocalMedia;
  uploadedBy: AccountId | null;
  /** From 0 to 1. */
  onProgress?: (part: number) => void;
}

/** What each picture became, by its attachment's id. */
const prepared = new Map<string, LocalMedia>();
const inTurn = createQueue();

/**
 * An open picture takes some 50 MB, and after a day without a signal many may wait. So one is opened at a time, and each only
 * once, however often it is sent.
 */
const prepareOnce = ({ id, picture }: ChartPicture) =>
  inTurn(async () => {
    const known = prepared.get(id);
    if (known && (await isThere(known.uri))) return known;
    const made = await preparePicture(picture);
    prepared.set(id, made);
    return made;
  });

/** The system may have emptied the cache. */
const isThere = (uri: string) =>
  openLocalFile(uri).then(
    () => true,
    () => false,
  );

/** Adds a picture to a chart. Returns its path in the bucket. */
export async function uploadChartPicture(attachment: ChartPicture): Promise<string> {
  const { id, chartId, category, takenAt, uploadedBy, onProgress } = attachment;
  const { uri, mimeType, name } = await prepareOnce(attachment);
  const ending = mimeType === 'image/jpeg' ? 'jpg' : name.split('.').at(-1)!.toLowerCase();
  const path = `charts/${chartId}/${category}_${takenAt}.${ending}`;
  await uploadFile({ bucket: CHART_ATTACHMENTS, path, uri, mimeType, onProgress });
  await addAttachment(chartId, path, category, null, uploadedBy, id);
  return path;
}
