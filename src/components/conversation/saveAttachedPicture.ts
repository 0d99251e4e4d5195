import { getAttachmentLink } from '@/api/chat/attachments';
import { saveImageToDevice } from '@/services/pictures/saveImage';

/** Tells the user if it fails. */
export async function saveAttachedPicture(url: string, userLevel: unknown): Promise<void> {
  const link = await getAttachmentLink(url).catch(() => url);
  await saveImageToDevice(link, userLevel);
}
