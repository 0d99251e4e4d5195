import { getPendingResultAsync } from 'expo-image-picker';

import { findTakenFile } from '../device/localFile';
import { drafts } from '../unsent/drafts';

import { draftPictures } from './draftPictures';
import { toMedia, type LocalMedia } from './media';

/** What a picture or film is picked or taken for. */
export type MediaPurpose =
  | { for: 'message'; draftKey: string }
  | { for: 'chart'; chartId: string; category: string }
  /** `name` is the file's name among the files of drafts. */
  | { for: 'draft'; name: string }
  | ({ for: 'form' } & PictureOfForm);

export interface PictureOfForm {
  /** Where the user finds the form, in words: "in your report". */
  where: string;
  draftKey: string;
  /** The form's field that holds the picture. */
  field: string;
  /** What the form holds so far. If it is a `useForm`, its changes. */
  entered: object;
  /** Whether the form is a `useForm`. Its draft has the changes, and the values that they replace. */
  isOverRecord?: boolean;
  /** The picture's id, if the form has chosen one. */
  id?: string;
}

const KEY = 'lost_media';

/** Remembers what a picture is for while the camera or the gallery is in front: the system may end the app meanwhile. */
export async function remembering<Result>(
  purpose: MediaPurpose | undefined,
  pick: () => Promise<Result>,
): Promise<Result> {
  if (!purpose) return pick();
  await drafts.keep(KEY, JSON.stringify({ ...purpose, openedAt: Date.now() }));
  try {
    return await pick();
  } finally {
    await drafts.drop(KEY);
  }
}

/** What the user had picked when the system ended the app, and what it is for. Only the first call returns it. */
export async function takeLostMedia(): Promise<{ purpose: MediaPurpose; media: LocalMedia[] } | null> {
  const kept = await drafts.read(KEY);
  if (!kept) return null;
  await drafts.drop(KEY);
  const { openedAt, ...purpose } = JSON.parse(kept) as MediaPurpose & { openedAt: number };
  const media = (await findPicked()) ?? (await findTaken(openedAt));
  return media && { purpose, media };
}

async function findPicked(): Promise<LocalMedia[] | null> {
  const result = await getPendingResultAsync();
  if (!result || !('assets' in result) || !result.assets?.length) return null;
  return result.assets.map((asset) => toMedia(asset, 'photo'));
}

/** Android mostly forgets that it opened the camera for the app, but the camera has stored what the user took. */
async function findTaken(openedAt: number): Promise<LocalMedia[] | null> {
  const uri = await findTakenFile(openedAt);
  return uri ? [toMedia({ uri, type: uri.endsWith('.mp4') ? 'video' : 'image' }, 'photo')] : null;
}

/** Adds a picture to a form's draft, as the form itself would have done. */
export async function addToForm(form: PictureOfForm, picture: LocalMedia) {
  const { draftKey, field, entered, isOverRecord, id } = form;
  const added = { [field]: await draftPictures.keep(picture, id) };
  const begun = JSON.parse((await drafts.read(draftKey)) ?? 'null') as { changes?: object } | null;
  const draft = isOverRecord
    ? { before: {}, ...begun, changes: { ...(begun?.changes ?? entered), ...added } }
    : { ...(begun ?? entered), ...added };
  await drafts.keep(draftKey, JSON.stringify(draft));
}
