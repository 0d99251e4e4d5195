import type { ImagePickerAsset } from 'expo-image-picker';

/** A picture or a film on this device. */
export interface LocalMedia {
  uri: string;
  mimeType: string;
  name: string;
  width?: number;
  height?: number;
  /** In bytes, as far as it is known. */
  size?: number;
  /** Only films have a duration. */
  durationMs?: number;
}

export type MediaKind = 'images' | 'videos';

type PickedFile = Pick<ImagePickerAsset, 'uri'> & Partial<ImagePickerAsset>;

/** Describes a picked file. If it has no name, it gets one that begins with `word`. */
export function toMedia(asset: PickedFile, word: string): LocalMedia {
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
