import { isTooLarge, isUnreadable, TOO_LARGE, UNREADABLE } from '@/api/chat/attachments';
import type { PendingAttachment } from '@/api/chat/types';
import { randomUuid } from '@/lib/randomUuid';
import { messageOf } from '@/lib/text/errorText';
import { showAlert } from '@/services/alert';
import { feel } from '@/services/device/feel';
import type { MediaPurpose } from '@/services/pictures/lostMedia';
import type { LocalMedia, MediaKind } from '@/services/pictures/media';
import { hasCopiedPicture, pastePicture } from '@/services/pictures/pastePicture';
import { pickMedia, takeMedia } from '@/services/pictures/pickMedia';

const MAX_AT_ONCE = 5;
const KINDS: MediaKind[] = ['images', 'videos'];

type Add = (attachments: PendingAttachment[]) => void;

/**
 * Asks the user where to take a picture or a video from, and passes on what they chose. If the app ends before that, it is
 * added to the draft with this key.
 */
export async function handleAttachmentPress(add: Add, draftKey?: string, kinds = KINDS): Promise<void> {
  const takesFilms = kinds.includes('videos');
  const canPaste = await hasCopiedPicture();
  const purpose = draftKey ? { for: 'message' as const, draftKey } : undefined;
  showAlert(takesFilms ? 'Add Media' : 'Add Image', 'Choose an option:', [
    { text: 'Cancel', style: 'cancel' },
    {
      text: takesFilms ? 'Media Gallery' : 'Photo Library',
      onPress: () => void handlePickAllMedia(add, kinds, purpose),
    },
    { text: 'Camera', onPress: () => void handleCaptureAny(add, kinds, purpose) },
    ...(canPaste ? [{ text: 'Paste from Clipboard', onPress: () => void handlePaste(add) }] : []),
  ]);
}

async function handlePickAllMedia(add: Add, kinds: MediaKind[], purpose?: MediaPurpose): Promise<void> {
  try {
    add(await sendable(await pickMedia({ kinds, most: MAX_AT_ONCE, purpose })));
  } catch (error) {
    console.warn('[MessageInput] Media picker error:', messageOf(error));
    showAlert('Error', 'Could not open the media gallery. Please try again.');
  }
}

async function handleCaptureAny(add: Add, kinds: MediaKind[], purpose?: MediaPurpose): Promise<void> {
  try {
    add(await sendable(await takeMedia({ kinds, purpose })));
  } catch (error) {
    console.warn('[MessageInput] Camera capture error:', messageOf(error));
    showAlert('Error', 'Could not open the camera. Please try again.');
  }
}

async function handlePaste(add: Add): Promise<void> {
  const picture = await pastePicture();
  if (!picture) return;
  add([toAttachment(picture)]);
  feel('light');
}

/** Returns the files that can be sent. The user reads at once why others can't, and may still choose something else. */
async function sendable(picked: LocalMedia[]): Promise<PendingAttachment[]> {
  const tooLarge = new Set<LocalMedia>();
  for (const media of picked) if (await isTooLarge(media)) tooLarge.add(media);
  const unreadable = new Set(picked.filter(isUnreadable));
  refuse('File too large', tooLarge, TOO_LARGE);
  refuse('Picture can’t be read', unreadable, UNREADABLE);
  return picked.filter((media) => !tooLarge.has(media) && !unreadable.has(media)).map(toAttachment);
}

function refuse(title: string, files: ReadonlySet<LocalMedia>, reason: string): void {
  const names = [...files].map(({ name }) => name);
  if (names.length > 0) showAlert(title, `${names.join(', ')}\n\n${reason}`);
}

export function toAttachment({ uri, name, mimeType, size }: LocalMedia): PendingAttachment {
  return { id: randomUuid(), uri, name, mimeType, ...(size && { size }) };
}
