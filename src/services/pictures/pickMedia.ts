import {
  launchCameraAsync,
  launchImageLibraryAsync,
  requestCameraPermissionsAsync,
  requestMediaLibraryPermissionsAsync,
  UIImagePickerControllerQualityType,
  type ImagePickerAsset,
} from 'expo-image-picker';

import { showAlert } from '../alert';
import { openAppSettings } from '../device/permissions';

import type { LocalMedia, MediaKind } from './media';

const MAX_FILM_SECONDS = 60;

interface PickOptions {
  kinds?: MediaKind[];
  /** How many at once. */
  most?: number;
  /** Lets the user cut the picture to a square. */
  isSquare?: boolean;
  /** Told to who has refused. */
  reason?: string;
}

/**
 * Lets the user choose from what is on the device; an empty list when they leave or have refused. Pictures come as they
 * are: `preparePicture` makes them ready to leave the device.
 */
export async function pickMedia({
  kinds = ['images'],
  most = 1,
  isSquare = false,
  reason = 'Allow access to your media to send photos and videos.',
}: PickOptions = {}): Promise<LocalMedia[]> {
  const answer = await requestMediaLibraryPermissionsAsync();
  if (!answer.granted) return refused(reason, answer);
  const { assets } = await launchImageLibraryAsync({
    ...optionsFor(kinds),
    allowsMultipleSelection: most > 1,
    selectionLimit: most,
    allowsEditing: isSquare,
    aspect: [1, 1],
  });
  return (assets ?? []).slice(0, most).map((asset) => toMedia(asset, 'media'));
}

/** The same with the camera. */
export async function takeMedia({
  kinds = ['images'],
  reason = 'Allow camera access to capture photos and videos.',
}: Pick<PickOptions, 'kinds' | 'reason'> = {}): Promise<LocalMedia[]> {
  const answer = await requestCameraPermissionsAsync();
  if (!answer.granted) return refused(reason, answer);
  const { assets } = await launchCameraAsync(optionsFor(kinds));
  return (assets ?? [])
    .slice(0, 1)
    .map((asset) => toMedia(asset, asset.type === 'video' ? 'video' : 'photo'));
}

function optionsFor(mediaTypes: MediaKind[]) {
  return {
    mediaTypes,
    // Whoever sends a picture makes it smaller; twice would only cost time.
    quality: 1,
    exif: false,
    videoMaxDuration: MAX_FILM_SECONDS,
    videoQuality: UIImagePickerControllerQualityType.Medium,
  };
}

function refused(message: string, { canAskAgain }: { canAskAgain: boolean }): LocalMedia[] {
  const openSettings = { text: 'Open Settings', onPress: () => openAppSettings() };
  showAlert('Permission needed', message, [
    { text: canAskAgain ? 'OK' : 'Cancel', style: 'cancel' },
    ...(canAskAgain ? [] : [openSettings]),
  ]);
  return [];
}

function toMedia(asset: ImagePickerAsset, word: string): LocalMedia {
  const isFilm = asset.type === 'video';
  return {
    uri: asset.uri,
    mimeType: asset.mimeType ?? (isFilm ? 'video/mp4' : 'image/jpeg'),
    name: asset.fileName || `${word}_${Date.now()}.${isFilm ? 'mp4' : 'jpg'}`,
    width: asset.width,
    height: asset.height,
    size: asset.fileSize,
    durationMs: asset.duration ?? undefined,
  };
}
