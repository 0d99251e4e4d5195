import { Row } from '@/components/basics/Box';
import { Icon, type IconName } from '@/components/basics/Icon';
import { IconButton } from '@/components/basics/IconButton';
import { Text } from '@/components/basics/Text';
import { Touchable } from '@/components/basics/Touchable';
import { useColor } from '@/components/basics/useColor';
import { tint } from '@/theme/tint';
import { spacing } from '@/theme/tokens';

interface PickRowProps {
  /** What is picked, for screen readers. */
  label: string;
  /** Empty while nothing is picked. */
  value: string;
  placeholder: string;
  icon: IconName;
  /** The answer must be given, so it shows clearly that it was. */
  isRequired?: boolean;
  onPress: () => void;
  clear?: { label: string; onPress: () => void };
}

/** Shows what was picked; a tap opens the picker. */
export function PickRow({ label, value, placeholder, icon, isRequired, onPress, clear }: PickRowProps) {
  const isDone = Boolean(isRequired && value);
  const success = useColor('success');
  return (
    <Row
      radius="md"
      background={isDone ? tint(success, '15') : 'inputBackground'}
      border={isDone ? 'success' : 'inputBorder'}
      style={{ minHeight: 56 }}
    >
      <Touchable
        accessibilityLabel={`${label}: ${value || placeholder}`}
        onPress={onPress}
        style={{ flex: 1, minHeight: 56, paddingHorizontal: spacing.md, paddingVertical: spacing.sm }}
      >
        <Row gap="md">
          <Icon name={icon} color="iconSecondary" />
          <Text fill size="action" color={value ? 'textPrimary' : 'textQuiet'}>
            {value || placeholder}
          </Text>
          {isDone ? (
            <Icon name="checkmark-circle" size={24} color="success" />
          ) : (
            !(value && clear) && <Icon name="chevron-forward" color="iconSecondary" />
          )}
        </Row>
      </Touchable>
      {value !== '' && clear && (
        <IconButton icon="close-circle" color="iconSecondary" label={clear.label} onPress={clear.onPress} />
      )}
    </Row>
  );
}
