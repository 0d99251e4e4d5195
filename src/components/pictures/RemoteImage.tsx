import { Image, type ImageContentFit, type ImageStyle } from 'expo-image';
import type { StyleProp } from 'react-native';

interface RemoteImageProps {
  /** Null until the address is known. */
  uri: string | null;
  /** The key under which the image is cached, for an address that changes. */
  cacheKey?: string;
  fit?: ImageContentFit;
  style?: StyleProp<ImageStyle>;
  onError?: () => void;
  accessibilityLabel?: string;
}

/** An image that is cached, so that it isn't downloaded again each time it scrolls into sight. */
export function RemoteImage({ uri, cacheKey, fit = 'cover', ...image }: RemoteImageProps) {
  return (
    <Image
      source={uri ? { uri, cacheKey } : null}
      contentFit={fit}
      cachePolicy="memory-disk"
      // There is no transition: an image that is reused while it fades in would stay blank (expo 49283).
      {...image}
      // An image without a label stands inside something that has one.
      accessibilityLabel={image.accessibilityLabel ?? ''}
    />
  );
}
