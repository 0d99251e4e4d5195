import { create } from 'qrcode/lib/core/qrcode';
import { useMemo } from 'react';
import { Image, View } from 'react-native';
import Svg, { Path } from 'react-native-svg';

import { colors, radii } from '@/theme/tokens';

import { Column } from '../basics/Box';

/** The empty margin that scanners need around a code, in squares of the code. */
const QUIET_ZONE = 4;
const LOGO_MARGIN = 4;

interface QrCodeProps {
  text: string;
  size: number;
  /** What it is, for screen readers. */
  label: string;
  /** The width of the firm's logo in the middle of the code. Without it there is no logo. */
  logoSize?: number;
}

/** Black on white in both modes, so that every camera reads it. */
export function QrCode({ text, size, label, logoSize }: QrCodeProps) {
  const { path, side } = useMemo(() => drawn(text), [text]);
  return (
    <Column accessible accessibilityRole="image" accessibilityLabel={label} center background={colors.white}>
      <Svg width={size} height={size} viewBox={`${-QUIET_ZONE} ${-QUIET_ZONE} ${side} ${side}`}>
        <Path d={path} fill="#000000" />
      </Svg>
      {logoSize && (
        <View
          style={{
            position: 'absolute',
            padding: LOGO_MARGIN,
            borderRadius: radii.sm,
            backgroundColor: colors.white,
          }}
        >
          <Image
            source={require('../../../assets/icon-logo.png')}
            resizeMode="contain"
            style={{ width: logoSize, height: logoSize }}
          />
        </View>
      )}
    </Column>
  );
}

/** All dark squares as one path: those that touch in a row are one stroke of it. */
function drawn(text: string): { path: string; side: number } {
  // Level M lets the logo cover some of the code. A higher level would only make the squares smaller.
  const { size, data } = create(text, { errorCorrectionLevel: 'M' }).modules;
  let path = '';
  for (let y = 0; y < size; y++) {
    for (let x = 0; x < size; x++) {
      const start = x;
      while (x < size && data[y * size + x]) x++;
      if (x > start) path += `M${start} ${y}h${x - start}v1h${start - x}z`;
    }
  }
  return { path, side: size + 2 * QUIET_ZONE };
}
