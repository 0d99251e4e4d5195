import { draftPictures, type DraftPicture } from './draftPictures';
import type { PictureOfForm } from './lostMedia';
import { pickMedia, type PickOptions } from './pickMedia';

interface Options extends PictureOfForm, Pick<PickOptions, 'reason' | 'aspect'> {
  /** `takeMedia` opens the camera instead. */
  from?: typeof pickMedia;
}

/**
 * Lets somebody choose the picture of a form, in place of the one that it has. It waits on the phone with the form's draft,
 * also when the system ends the app while the picture is chosen.
 */
export async function pickForForm({
  from = pickMedia,
  reason,
  aspect,
  ...form
}: Options): Promise<DraftPicture | null> {
  const [picture] = await from({ reason, aspect, purpose: { for: 'form', ...form } });
  if (!picture) return null;
  draftPictures.forget((form.entered as Record<string, DraftPicture | null | undefined>)[form.field]);
  return draftPictures.keep(picture, form.id);
}
