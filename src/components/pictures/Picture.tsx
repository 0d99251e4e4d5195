import { Image, type ImageContentFit } from 'expo-image';
import { useState } from 'react';
import { View, type DimensionValue } from 'react-native';

import { radii } from '../../theme/tokens';
import { Icon } from '../basics/Icon';
import { Touchable } from '../basics/Touchable';
import { useColor } from '../basics/useColor';
import { usePictureAddress, type PictureSource } from './usePictureAddress';

interface PictureProps {
  source: PictureSource;
  /** What it shows, for those who can't see it. */
  label: string;
  width?: DimensionValue;
  height?: DimensionValue;
  aspectRatio?: number;
  fit?: ImageContentFit;
  rounded?: boolean;
  onPress?: () => void;
  onLongPress?: () => void;
}

/** A picture from the phone, the web or a private bucket. One that didn't load says so and loads again at a tap. */
export function Picture({
  source,
  label,
  width = '100%',
  height,
  aspectRatio,
  fit = 'cover',
  rounded = true,
  onPress,
  onLongPress,
}: PictureProps) {
  const { address, failed, retry } = usePictureAddress(source);
  const [brokenAddress, setBrokenAddress] = useState<string | null>(null);
  const isBroken = failed || (address !== null && brokenAddress === address);
  const backgroundColor = useColor('inputBackground');
  const frame = { width, height, aspectRatio, borderRadius: rounded ? radii.md : 0, backgroundColor };

  function tryAgain() {
    setBrokenAddress(null);
    retry();
  }

  const picture = isBroken ? (
    <View style={[frame, { alignItems: 'center', justifyContent: 'center', minHeight: 44 }]}>
      <Icon name="refresh" color="iconSecondary" />
    </View>
  ) : (
    <Image
      source={
        address ? { uri: address, cacheKey: typeof source === 'string' ? undefined : source.path } : null
      }
      accessibilityLabel={label}
      contentFit={fit}
      transition={100}
      onError={() => setBrokenAddress(address)}
      style={frame}
    />
  );
  if (!onPress && !onLongPress && !isBroken) return picture;
  return (
    <Touchable
      accessibilityLabel={isBroken ? `${label}: load again` : label}
      accessibilityRole="imagebutton"
      onPress={isBroken ? tryAgain : onPress}
      onLongPress={onLongPress}
    >
      {picture}
    </Touchable>
  );
}
