import { Text } from '@/components/basics/Text';
import { Touchable } from '@/components/basics/Touchable';

interface UnderlinedLinkProps {
  label: string;
  color?: 'textPrimary' | 'textQuiet' | 'accent';
  onPress: () => void;
}

/** A link to a less common step. */
export function UnderlinedLink({ label, color = 'textPrimary', onPress }: UnderlinedLinkProps) {
  return (
    <Touchable onPress={onPress} style={{ alignSelf: 'center' }}>
      <Text weight="medium" color={color} align="center" style={{ textDecorationLine: 'underline' }}>
        {label}
      </Text>
    </Touchable>
  );
}

export function OverrideLink({ onPress }: { onPress: () => void }) {
  return (
    <UnderlinedLink label="Discharge without guardian auth (override)" color="textQuiet" onPress={onPress} />
  );
}
