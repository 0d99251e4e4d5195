import type { AccountId } from '@/lib/ids';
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

/** Adds a picture to a chart. Returns its path in the bucket. */
export async function uploadChartPicture(attachment: ChartPicture): Promise<string> {
  const { id, chartId, category, takenAt, uploadedBy, onProgress } = attachment;
  const { uri, mimeType, name } = await preparePicture(attachment.picture);
  const ending = mimeType === 'image/jpeg' ? 'jpg' : name.split('.').at(-1)!.toLowerCase();
  const path = `charts/${chartId}/${category}_${takenAt}.${ending}`;
  await uploadFile({ bucket: CHART_ATTACHMENTS, path, uri, mimeType, onProgress });
  await addAttachment(chartId, path, category, null, uploadedBy, id);
  return path;
}
