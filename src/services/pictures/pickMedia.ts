import {
  launchCameraAsync,
  launchImageLibraryAsync,
  requestCameraPermissionsAsync,
  requestMediaLibraryPermissionsAsync,
  UIImagePickerControllerQualityType,
  type ImagePickerResult,
} from 'expo-image-picker';
import { Platform } from 'react-native';

import { messageOf } from '@/lib/text/errorText';

import { showAlert } from '../alert';
import { openAppSettings } from '../device/permissions';

import { recordFilm } from './filmCamera';
import { remembering, type MediaPurpose } from './lostMedia';
import { toMedia, type LocalMedia, type MediaKind } from './media';

const MAX_FILM_SECONDS = 60;

export interface PickOptions {
  kinds?: MediaKind[];
  /** How many at once. */
  most?: number;
  /**
   * Lets the user crop the picture to a square. With `aspect` they crop it to another shape, or as they like. Browsers
   * can't.
   */
  isSquare?: boolean;
  aspect?: [width: number, height: number] | 'any';
  /** Shown to users who have refused the permission. */
  reason?: string;
  /** What the picture is for, in case the system ends the app meanwhile. */
  purpose?: MediaPurpose;
}

/**
 * Lets the user choose pictures or films that are on the device. The list is empty when they leave or have refused the
 * permission. Pictures come as they are: `preparePicture` makes them ready to leave the device.
 */
export async function pickMedia({
  kinds = ['images'],
  most = 1,
  isSquare = false,
  aspect,
  reason = 'Allow access to your media to send photos and videos.',
  purpose,
}: PickOptions = {}): Promise<LocalMedia[]> {
  const answer = await requestMediaLibraryPermissionsAsync();
  if (!answer.granted) return refused(reason, answer);
  const assets = await chosen(purpose, () =>
    launchImageLibraryAsync({
      ...optionsFor(kinds),
      allowsMultipleSelection: most > 1,
      selectionLimit: most,
      ...cropTo(isSquare ? [1, 1] : aspect),
    }),
  );
  return assets.slice(0, most).map((asset) => toMedia(asset, 'media'));
}

/** Like `pickMedia`, but with the camera. */
export async function takeMedia({
  kinds = ['images'],
  aspect,
  reason = 'Allow camera access to capture photos and videos.',
  purpose,
}: Pick<PickOptions, 'kinds' | 'aspect' | 'reason' | 'purpose'> = {}): Promise<LocalMedia[]> {
  // Phones open one camera for photos and another for films.
  const kind = kinds.length > 1 ? await askForKind() : kinds[0]!;
  if (!kind) return [];
  const answer = await requestCameraPermissionsAsync();
  if (!answer.granted) return refused(reason, answer);
  if (kind === 'videos' && Platform.OS === 'android') {
    const uri = await recordFilm();
    return uri ? [{ uri, mimeType: 'video/mp4', name: `video_${Date.now()}.mp4` }] : [];
  }
  const assets = await chosen(purpose, () => launchCameraAsync({ ...optionsFor([kind]), ...cropTo(aspect) }));
  return assets.slice(0, 1).map((asset) => toMedia(asset, asset.type === 'video' ? 'video' : 'photo'));
}

/**
 * Waits for the user's choice. In browsers they can also choose other files than pictures and films, which are refused here.
 */
async function chosen(purpose: MediaPurpose | undefined, choose: () => Promise<ImagePickerResult>) {
  try {
    return (await remembering(purpose, choose)).assets ?? [];
  } catch (error) {
    console.warn('[App] The picked file is refused:', messageOf(error));
    showAlert("This file can't be used", 'Please choose another one.');
    return [];
  }
}

function askForKind(): Promise<MediaKind | null> {
  return new Promise((choose) =>
    showAlert('Camera', 'What would you like to take?', [
      { text: 'Photo', onPress: () => choose('images') },
      { text: 'Video', onPress: () => choose('videos') },
      { text: 'Cancel', style: 'cancel', onPress: () => choose(null) },
    ]),
  );
}

function optionsFor(mediaTypes: MediaKind[]) {
  return {
    mediaTypes,
    // `preparePicture` makes pictures smaller before they are sent. Doing it twice would only cost time.
    quality: 1,
    exif: false,
    videoMaxDuration: MAX_FILM_SECONDS,
    videoQuality: UIImagePickerControllerQualityType.Medium,
  };
}

/** Only without a fixed shape can the user move each side by itself. */
const cropTo = (aspect: PickOptions['aspect']) => ({
  allowsEditing: aspect !== undefined,
  aspect: aspect === 'any' ? undefined : aspect,
});

function refused(message: string, { canAskAgain }: { canAskAgain: boolean }): LocalMedia[] {
  const openSettings = { text: 'Open Settings', onPress: () => openAppSettings() };
  showAlert('Permission needed', message, [
    { text: canAskAgain ? 'OK' : 'Cancel', style: 'cancel' },
    ...(canAskAgain ? [] : [openSettings]),
  ]);
  return [];
}
