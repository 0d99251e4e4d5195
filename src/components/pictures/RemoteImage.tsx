import { Image, type ImageContentFit, type ImageStyle } from 'expo-image';
import type { StyleProp } from 'react-native';

interface RemoteImageProps {
  /** Null until it is known. */
  uri: string | null;
  /** What it is kept under, for an address that changes. */
  cacheKey?: string;
  fit?: ImageContentFit;
  style?: StyleProp<ImageStyle>;
  onError?: () => void;
  accessibilityLabel?: string;
}

/** Downloaded once, however often it scrolls into sight. */
export function RemoteImage({ uri, cacheKey, fit = 'cover', ...image }: RemoteImageProps) {
  return (
    <Image
      source={uri ? { uri, cacheKey } : null}
      contentFit={fit}
      cachePolicy="memory-disk"
      transition={150}
      {...image}
      // Without words of its own it stands inside something that has them.
      accessibilityLabel={image.accessibilityLabel ?? ''}
    />
  );
}
