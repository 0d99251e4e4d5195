import { Icon, type IconName } from '../../../components/basics/Icon';
import { Text } from '../../../components/basics/Text';
import { Touchable } from '../../../components/basics/Touchable';
import { useColor } from '../../../components/basics/useColor';
import { useStatusInk } from '../../../components/dispatch/useStatusInk';
import { tint } from '../../../theme/tint';
import { radii } from '../../../theme/tokens';

interface QuickActionProps {
  label: string;
  icon: IconName;
  color: `#${string}`;
  onPress: () => void;
  /** What it began is under way. */
  active?: boolean;
}

/** A step that is logged with one tap. */
export function QuickAction({ label, icon, color, onPress, active = false }: QuickActionProps) {
  const ink = useStatusInk(color);
  const ground = useColor('card');
  const line = useColor('cardBorder');
  return (
    <Touchable
      accessibilityLabel={label}
      onPress={onPress}
      style={{
        // All five fit side by side on a narrow phone.
        flexGrow: 1,
        flexBasis: 50,
        minHeight: 84,
        alignItems: 'center',
        gap: 6,
        paddingHorizontal: 2,
        paddingVertical: 8,
        borderWidth: 1,
        borderRadius: radii.md,
        borderColor: active ? color : line,
        backgroundColor: active ? tint(color, '20') : ground,
      }}
    >
      <Icon name={icon} size={28} color={ink} />
      <Text
        size="caption"
        weight="semiBold"
        align="center"
        color={active ? ink : 'textSecondary'}
        maxFontSizeMultiplier={1.3}
      >
        {label}
      </Text>
    </Touchable>
  );
}
