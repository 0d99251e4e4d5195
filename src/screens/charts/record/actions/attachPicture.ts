import { addAttachment, CHART_ATTACHMENTS } from '@/api/charts/attachments';
import type { AccountId } from '@/lib/ids';
import { randomUuid } from '@/lib/randomUuid';
import { messageOf } from '@/lib/text/errorText';
import { showAlert } from '@/services/alert';
import { changed } from '@/services/data/reads';
import type { LocalMedia } from '@/services/pictures/media';
import { pickMedia, takeMedia } from '@/services/pictures/pickMedia';
import { preparePicture } from '@/services/pictures/preparePicture';
import { uploadFile } from '@/services/pictures/uploadFile';

/** Undefined when the user leaves without a picture. */
export async function choosePicture(chartId: string, category: string): Promise<LocalMedia | undefined> {
  const purpose = { for: 'chart' as const, chartId, category };
  const source = await new Promise<'camera' | 'library' | null>((choose) =>
    showAlert('Add Attachment', 'Take a new photo or choose one from your library.', [
      { text: 'Take Photo', onPress: () => choose('camera') },
      { text: 'Choose from Library', onPress: () => choose('library') },
      { text: 'Cancel', style: 'cancel', onPress: () => choose(null) },
    ]),
  );
  if (!source) return undefined;
  const [picture] =
    source === 'camera'
      ? await takeMedia({ purpose, reason: 'Camera access is needed to take a photo.' })
      : await pickMedia({ purpose, reason: 'Photo library access is needed to attach a file.' });
  return picture;
}

interface NewAttachment {
  chartId: string;
  category: string;
  picture: LocalMedia;
  uploadedBy: AccountId | null;
  /** From 0 to 1. */
  onProgress?: (part: number) => void;
}

/**
 * Uploads a picture and adds it to the chart. When that fails it asks whether to try again, wherever the user is by then:
 * a photo of a wound can't be taken twice. Answers with its path in the bucket, or null when the user gives up.
 */
export async function attachPicture(attachment: NewAttachment): Promise<string | null> {
  const { chartId, category, uploadedBy, onProgress } = attachment;
  const id = randomUuid();
  const takenAt = Date.now();

  async function upload(): Promise<string> {
    const picture = await preparePicture(attachment.picture);
    const ending = picture.mimeType === 'image/jpeg' ? 'jpg' : picture.name.split('.').at(-1)!.toLowerCase();
    const path = `charts/${chartId}/${category}_${takenAt}.${ending}`;
    const { uri, mimeType } = picture;
    await uploadFile({ bucket: CHART_ATTACHMENTS, path, uri, mimeType, onProgress });
    await addAttachment(chartId, path, category, null, uploadedBy, id);
    return path;
  }

  for (;;) {
    try {
      onProgress?.(0);
      const path = await upload();
      changed('charts', chartId);
      return path;
    } catch (error) {
      console.warn('[ActionsTab] Failed to attach file:', messageOf(error));
      if (!(await asksAgain())) return null;
    }
  }
}

function asksAgain(): Promise<boolean> {
  return new Promise((answer) =>
    showAlert('Error', 'Failed to attach file. Please try again.', [
      { text: 'Discard', style: 'destructive', onPress: () => answer(false) },
      { text: 'Try Again', onPress: () => answer(true) },
    ]),
  );
}
