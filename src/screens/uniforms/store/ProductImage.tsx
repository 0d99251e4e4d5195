import { View } from 'react-native';

import { useColor } from '@/components/basics/useColor';
import { RemoteImage } from '@/components/pictures/RemoteImage';
import { radii } from '@/theme/tokens';

interface ProductImageProps {
  uri: string | null;
  /** For a picture outside of a card, which needs round corners of its own. */
  isFramed?: boolean;
}

/** A square with the product's picture, or empty. It needs no description, since the product's name is beside it. */
export function ProductImage({ uri, isFramed = false }: ProductImageProps) {
  const style = {
    width: '100%',
    aspectRatio: 1,
    backgroundColor: useColor('card'),
    borderRadius: isFramed ? radii.md : 0,
  } as const;
  return uri ? <RemoteImage uri={uri} style={style} /> : <View style={style} />;
}
