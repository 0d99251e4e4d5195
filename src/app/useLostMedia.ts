import { useEffect } from 'react';

import { addToDraft } from '../components/conversation/composer/lostPictures';
import { useAuth } from '../contexts/session/AuthProvider';
import type { AccountId } from '../lib/ids';
import { messageOf } from '../lib/text/errorText';
import { showAlert } from '../services/alert';
import { draftFiles } from '../services/unsent/drafts';
import { addToForm, takeLostMedia, type MediaPurpose } from '../services/pictures/lostMedia';
import type { LocalMedia } from '../services/pictures/media';
import { preparePicture } from '../services/pictures/preparePicture';

/**
 * Rescues a photo that was taken while the app was closed: a phone that is short of memory may end the app behind its
 * camera. At the next start the photo goes where the user meant to put it.
 */
export function useLostMedia(): void {
  const userId = useAuth().user?.chatUserId;
  useEffect(() => {
    if (!userId) return;
    takeLostMedia()
      .then((found) => found && handBack(found.purpose, found.media, userId))
      .catch((error) => console.warn('[App] A photo was lost:', messageOf(error)));
  }, [userId]);
}

async function handBack(purpose: MediaPurpose, media: LocalMedia[], userId: AccountId): Promise<void> {
  const picture = media[0]!;
  if (purpose.for === 'message') {
    await addToDraft(purpose.draftKey, media);
    tell('It is ready to send in the conversation you took it for.');
  } else if (purpose.for === 'draft') {
    await draftFiles.keep(purpose.name, (await preparePicture(picture)).uri);
    tell('It is with the patient you were adding.');
  } else if (purpose.for === 'form') {
    await addToForm(purpose, picture);
    tell(`It is ${purpose.where}.`);
  } else {
    // The charts' code is loaded only when there is a photo for a chart, so that the start doesn't wait for it.
    const { attachPicture } = await import('../screens/charts/record/actions/attachPicture');
    const outcome = await attachPicture({ ...purpose, picture, uploadedBy: userId });
    if (outcome === 'attached') tell('It is in the chart.');
    if (outcome === 'kept') tell('It is on this phone and will be added to the chart.');
  }
}

function tell(where: string): void {
  showAlert('Your photo is safe', `Your phone closed the app while its camera was open. ${where}`);
}
