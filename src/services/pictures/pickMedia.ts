import {
  launchCameraAsync,
  launchImageLibraryAsync,
  requestCameraPermissionsAsync,
  type ImagePickerAsset,
} from 'expo-image-picker';

import { showAlert } from '../alert';
import { openAppSettings } from '../device/permissions';

import type { LocalMedia, MediaKind } from './media';
import { preparePicture } from './preparePicture';

interface PickOptions {
  kinds?: MediaKind[];
  /** How many at once. */
  most?: number;
}

/** Lets the user choose from what is on the device; an empty list when they leave. Pictures come ready to be sent. */
export async function pickMedia({ kinds = ['images'], most = 1 }: PickOptions = {}): Promise<LocalMedia[]> {
  const { assets } = await launchImageLibraryAsync({
    mediaTypes: kinds,
    allowsMultipleSelection: most > 1,
    selectionLimit: most,
    quality: 1,
    exif: false,
  });
  return Promise.all((assets ?? []).slice(0, most).map(ready));
}

/** Null when the user leaves or has refused the camera; the latter is told here. */
export async function takePicture(): Promise<LocalMedia | null> {
  const { granted, canAskAgain } = await requestCameraPermissionsAsync();
  if (!granted) {
    showAlert('Camera Access Needed', 'Allow the camera in the settings to take pictures.', [
      { text: 'Cancel', style: 'cancel' },
      ...(canAskAgain ? [] : [{ text: 'Open Settings', onPress: () => openAppSettings() }]),
    ]);
    return null;
  }
  const { assets } = await launchCameraAsync({ mediaTypes: ['images'], quality: 1, exif: false });
  return assets?.[0] ? ready(assets[0]) : null;
}

function ready(asset: ImagePickerAsset): Promise<LocalMedia> | LocalMedia {
  const isFilm = asset.type === 'video';
  const media: LocalMedia = {
    uri: asset.uri,
    mimeType: asset.mimeType ?? (isFilm ? 'video/mp4' : 'image/jpeg'),
    name: asset.fileName ?? (isFilm ? 'video.mp4' : 'photo.jpg'),
    width: asset.width,
    height: asset.height,
    size: asset.fileSize,
    durationMs: asset.duration ?? undefined,
  };
  return isFilm ? media : preparePicture(media);
}
