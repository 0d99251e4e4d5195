import { Image } from 'react-native';
import Svg, { Path } from 'react-native-svg';

import { readSignaturePaths } from '@/lib/signature';
import { radii } from '@/theme/tokens';

import { Column } from '../basics/Box';
import { Text } from '../basics/Text';
import { useColor } from '../basics/useColor';

interface SignatureDisplayProps {
  /** An image as a data URI, or the signature's strokes as text. */
  data?: string | null;
  height?: number;
  emptyText?: string;
}

/** A signature that was given earlier. */
export function SignatureDisplay({ data, height = 100, emptyText = 'No signature' }: SignatureDisplayProps) {
  const ink = useColor('textPrimary');
  const borderColor = useColor('cardBorder');
  const box = { height, borderWidth: 1, borderColor, borderRadius: radii.md, overflow: 'hidden' } as const;
  if (!data) {
    return (
      <Column center style={[box, { borderStyle: 'dashed' }]}>
        <Text color="textMuted">{emptyText}</Text>
      </Column>
    );
  }

  const isImage = data.startsWith('data:image/');
  const paths = isImage ? [] : readSignaturePaths(data);
  if (!isImage && paths.length === 0) return null;
  return (
    <Column accessible accessibilityRole="image" accessibilityLabel="Signature" style={box}>
      {isImage ? (
        <Image source={{ uri: data }} resizeMode="contain" style={{ width: '100%', height: '100%' }} />
      ) : (
        <Svg width="100%" height="100%" viewBox="0 0 800 400" preserveAspectRatio="xMidYMid meet">
          {paths.map((path, index) => (
            <SignatureStroke key={index} path={path} color={ink} />
          ))}
        </Svg>
      )}
    </Column>
  );
}

export function SignatureStroke({ path, color }: { path: string; color: string }) {
  return (
    <Path
      d={path}
      stroke={color}
      strokeWidth={2.5}
      strokeLinecap="round"
      strokeLinejoin="round"
      fill="none"
    />
  );
}
