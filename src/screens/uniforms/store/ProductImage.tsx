import { View } from 'react-native';

import { useColor } from '@/components/basics/useColor';
import { RemoteImage } from '@/components/pictures/RemoteImage';
import { radii } from '@/theme/tokens';

interface ProductImageProps {
  uri: string | null;
  /** Not inside a card. */
  isFramed?: boolean;
}

/** A square, empty for a product without a picture. Its name stands beside it. */
export function ProductImage({ uri, isFramed = false }: ProductImageProps) {
  const style = {
    width: '100%',
    aspectRatio: 1,
    backgroundColor: useColor('card'),
    borderRadius: isFramed ? radii.md : 0,
  } as const;
  return uri ? <RemoteImage uri={uri} style={style} /> : <View style={style} />;
}
