import { radii } from '@/theme/tokens';

import { Column } from '../basics/Box';
import { Icon } from '../basics/Icon';
import { Text } from '../basics/Text';
import { Touchable } from '../basics/Touchable';
import { useColor } from '../basics/useColor';
import { SignatureDisplay } from './SignatureDisplay';

const HEIGHT = 160;

interface SignatureBoxProps {
  /** Says whose signature it is. */
  label: string;
  signature: string | null;
  onPress: () => void;
}

/** The field for a signature. A tap opens the signature pad. */
export function SignatureBox({ label, signature, onPress }: SignatureBoxProps) {
  const borderColor = useColor('inputBorder');
  return (
    <Touchable accessibilityLabel={`${label}: ${signature ? 'sign again' : 'tap to sign'}`} onPress={onPress}>
      {signature ? (
        <Column background="surface" radius="md">
          <SignatureDisplay data={signature} height={HEIGHT} />
        </Column>
      ) : (
        <Column
          center
          gap="sm"
          background="surface"
          style={{
            height: HEIGHT,
            borderWidth: 2,
            borderStyle: 'dashed',
            borderColor,
            borderRadius: radii.md,
          }}
        >
          <Icon name="pencil" size={28} color="iconSecondary" />
          <Text size="action" weight="semiBold" color="textSecondary">
            Tap to sign
          </Text>
        </Column>
      )}
    </Touchable>
  );
}
