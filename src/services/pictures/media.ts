/** A picture or a film on this device. */
export interface LocalMedia {
  uri: string;
  mimeType: string;
  name: string;
  width?: number;
  height?: number;
  /** In bytes, as far as it is known. */
  size?: number;
  /** Of a film. */
  durationMs?: number;
}

export type MediaKind = 'images' | 'videos';
