import type { ImageContentFit } from 'expo-image';
import { useEffect, useEffectEvent, useState } from 'react';
import type { DimensionValue } from 'react-native';

import { whenConnected } from '@/services/connection';
import { radii } from '@/theme/tokens';

import { Column } from '../basics/Box';
import { Icon } from '../basics/Icon';
import { Touchable } from '../basics/Touchable';
import { useColor, type ColorValue } from '../basics/useColor';
import { RemoteImage } from './RemoteImage';
import { usePictureAddress, type PictureSource } from './usePictureAddress';

const LONG_PRESS_MS = 400;

interface PictureProps {
  source: PictureSource;
  /** Says what the picture shows, for people who can't see it. */
  label: string;
  width?: DimensionValue;
  height?: DimensionValue;
  aspectRatio?: number;
  fit?: ImageContentFit;
  /** The background, which shows until the picture is there, and beside it. */
  ground?: ColorValue;
  onPress?: () => void;
  onLongPress?: () => void;
}

/** A picture from the phone, the web or a private bucket. A picture that didn't load says so, and loads again at a tap. */
export function Picture({
  source,
  label,
  width = '100%',
  height,
  aspectRatio,
  fit,
  ground = 'surface',
  onPress,
  onLongPress,
}: PictureProps) {
  const { address, failed, retry } = usePictureAddress(source);
  const [brokenAddress, setBrokenAddress] = useState<string | null>(null);
  const isBroken = failed || (address !== null && brokenAddress === address);
  const backgroundColor = useColor(ground);
  const frame = { width, height, aspectRatio, borderRadius: radii.md };

  function tryAgain() {
    setBrokenAddress(null);
    retry();
  }
  function handleError() {
    const isOnDevice = typeof source !== 'string' && !address?.startsWith('http');
    // The picture was sent from this device, and the phone has since deleted its own copy. So the stored one is loaded.
    if (isOnDevice) retry();
    else setBrokenAddress(address);
  }
  const loadAgain = useEffectEvent(tryAgain);
  useEffect(() => (isBroken ? whenConnected(() => loadAgain()) : undefined), [isBroken]);

  if (isBroken) {
    return (
      <Touchable accessibilityLabel={`${label}: load again`} onPress={tryAgain} style={frame}>
        <Column fill center style={{ backgroundColor, borderRadius: frame.borderRadius }}>
          <Icon name="refresh" color="iconSecondary" />
        </Column>
      </Touchable>
    );
  }
  const isPressed = onPress ?? onLongPress;
  const image = (
    <RemoteImage
      uri={address}
      cacheKey={typeof source === 'string' ? undefined : source.path}
      fit={fit}
      accessibilityLabel={isPressed ? '' : label}
      onError={handleError}
      style={isPressed ? { flex: 1 } : { ...frame, backgroundColor }}
    />
  );
  if (!isPressed) return image;
  return (
    <Touchable
      accessibilityLabel={label}
      onPress={onPress}
      onLongPress={onLongPress}
      delayLongPress={LONG_PRESS_MS}
      style={{ ...frame, backgroundColor, overflow: 'hidden', justifyContent: 'flex-start' }}
    >
      {image}
    </Touchable>
  );
}
