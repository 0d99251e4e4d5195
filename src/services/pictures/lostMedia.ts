import { getPendingResultAsync } from 'expo-image-picker';

import { drafts } from '../unsent/drafts';

import { draftPictures } from './draftPictures';
import { toMedia, type LocalMedia } from './media';

/** For what a picture is picked or taken. */
export type MediaPurpose =
  | { for: 'message'; draftKey: string }
  | { for: 'chart'; chartId: string; category: string }
  /** Under this name among the files of drafts. */
  | { for: 'draft'; name: string }
  | ({ for: 'form' } & PictureOfForm);

export interface PictureOfForm {
  /** Where its writer finds it: "in your report". */
  where: string;
  draftKey: string;
  /** Under which the form has the picture. */
  field: string;
  /** What the form holds so far; of a `useForm` its changes. */
  entered: object;
  /** It is a `useForm`, whose draft has what was changed beside what stood there before. */
  isOverRecord?: boolean;
  /** The picture's. */
  id?: string;
}

const KEY = 'lost_media';

/** Remembers it while another app is in front: the system may end this one behind the camera. */
export async function remembering<Result>(
  purpose: MediaPurpose | undefined,
  pick: () => Promise<Result>,
): Promise<Result> {
  if (!purpose) return pick();
  await drafts.keep(KEY, JSON.stringify(purpose));
  try {
    return await pick();
  } finally {
    await drafts.drop(KEY);
  }
}

/** What was picked when the app ended, and for what. It is handed out once. */
export async function takeLostMedia(): Promise<{ purpose: MediaPurpose; media: LocalMedia[] } | null> {
  const kept = await drafts.read(KEY);
  if (!kept) return null;
  await drafts.drop(KEY);
  const result = await getPendingResultAsync();
  if (!result || !('assets' in result) || !result.assets?.length) return null;
  return {
    purpose: JSON.parse(kept) as MediaPurpose,
    media: result.assets.map((asset) => toMedia(asset, 'photo')),
  };
}

/** As the form itself would have taken it. */
export async function addToForm(form: PictureOfForm, picture: LocalMedia) {
  const { draftKey, field, entered, isOverRecord, id } = form;
  const added = { [field]: await draftPictures.keep(picture, id) };
  const begun = JSON.parse((await drafts.read(draftKey)) ?? 'null') as { changes?: object } | null;
  const draft = isOverRecord
    ? { before: {}, ...begun, changes: { ...(begun?.changes ?? entered), ...added } }
    : { ...(begun ?? entered), ...added };
  await drafts.keep(draftKey, JSON.stringify(draft));
}
