import { impactAsync, ImpactFeedbackStyle } from 'expo-haptics';

import type { PendingAttachment } from '@/api/chat/types';
import { randomUuid } from '@/lib/randomUuid';
import { messageOf } from '@/lib/text/errorText';
import { showAlert } from '@/services/alert';
import type { LocalMedia, MediaKind } from '@/services/pictures/media';
import { hasCopiedPicture, pastePicture } from '@/services/pictures/pastePicture';
import { pickMedia, takeMedia } from '@/services/pictures/pickMedia';

const MAX_AT_ONCE = 5;
const KINDS: MediaKind[] = ['images', 'videos'];

type Add = (attachments: PendingAttachment[]) => void;

/** Asks where a picture or a film shall come from, and gives what the user chose. */
export async function handleAttachmentPress(add: Add): Promise<void> {
  const canPaste = await hasCopiedPicture();
  showAlert('Add Media', 'Choose an option:', [
    { text: 'Cancel', style: 'cancel' },
    { text: 'Media Gallery', onPress: () => void handlePickAllMedia(add) },
    { text: 'Camera', onPress: () => void handleCaptureAny(add) },
    ...(canPaste ? [{ text: 'Paste from Clipboard', onPress: () => void handlePaste(add) }] : []),
  ]);
}

async function handlePickAllMedia(add: Add): Promise<void> {
  try {
    add((await pickMedia({ kinds: KINDS, most: MAX_AT_ONCE })).map(toAttachment));
  } catch (error) {
    console.warn('[MessageInput] Media picker error:', messageOf(error));
    showAlert('Error', 'Could not open the media gallery. Please try again.');
  }
}

async function handleCaptureAny(add: Add): Promise<void> {
  try {
    add((await takeMedia({ kinds: KINDS })).map(toAttachment));
  } catch (error) {
    console.warn('[MessageInput] Camera capture error:', messageOf(error));
    showAlert('Error', 'Could not open the camera. Please try again.');
  }
}

async function handlePaste(add: Add): Promise<void> {
  const picture = await pastePicture();
  if (!picture) return;
  add([toAttachment(picture)]);
  void impactAsync(ImpactFeedbackStyle.Light).catch(() => {});
}

export function toAttachment({ uri, name, mimeType, size }: LocalMedia): PendingAttachment {
  return { id: randomUuid(), uri, name, mimeType, ...(size && { size }) };
}
