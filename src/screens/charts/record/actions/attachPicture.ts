import { uploadChartPicture, type ChartPicture } from '@/api/charts/uploadPicture';
import { keepWhileAttached, photos } from '@/contexts/charts/photos';
import { randomUuid } from '@/lib/randomUuid';
import { messageOf } from '@/lib/text/errorText';
import { showAlert } from '@/services/alert';
import { isUnanswered, sendAgainIfLost } from '@/services/unsent/lostAnswer';
import { changed } from '@/services/data/reads';
import type { LocalMedia } from '@/services/pictures/media';
import { pickMedia, takeMedia } from '@/services/pictures/pickMedia';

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

/**
 * Uploads a picture and adds it to the chart. If no answer comes, a picture that is stored on the phone is sent later, since
 * the patient can't wait for the network. Otherwise the user is asked whether to try again, on whatever screen they are: a
 * photo of a wound can't be taken twice.
 */
export async function attachPicture(
  attachment: Omit<ChartPicture, 'id' | 'takenAt'>,
): Promise<'attached' | 'kept' | 'discarded'> {
  const { chartId, onProgress } = attachment;
  const picture = { ...attachment, id: randomUuid(), takenAt: Date.now() };
  const forget = await keepWhileAttached(picture);
  for (;;) {
    try {
      onProgress?.(0);
      await sendAgainIfLost(() => uploadChartPicture(picture));
      forget();
      changed('charts', chartId);
      return 'attached';
    } catch (error) {
      console.warn('[ActionsTab] Failed to attach file:', messageOf(error));
      if (isUnanswered(error) && photos.find(picture.id)) {
        void photos.send(picture.id);
        return 'kept';
      }
      // The picture may have been sent in the background while the question was open.
      if (!(await asksAgain())) return forget() ? 'discarded' : 'attached';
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
