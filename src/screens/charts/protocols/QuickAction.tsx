import { useWindowDimensions } from 'react-native';

import { Icon, type IconName } from '@/components/basics/Icon';
import { Text } from '@/components/basics/Text';
import { TouchableCard } from '@/components/basics/TouchableCard';
import { useStatusInk } from '@/components/basics/useColor';
import { tint } from '@/theme/tint';

interface QuickActionProps {
  label: string;
  icon: IconName;
  color: `#${string}`;
  onPress: () => void;
  /** What the button has started is still going on, such as CPR. */
  active?: boolean;
}

/** A large button that logs a step of the protocol. */
export function QuickAction({ label, icon, color, onPress, active = false }: QuickActionProps) {
  const ink = useStatusInk(color);
  // A phone on its side needs the height for the log.
  const isLow = useWindowDimensions().height < 500;
  return (
    <TouchableCard
      accessibilityLabel={label}
      background="card"
      onPress={onPress}
      style={[
        {
          // Five buttons stand side by side even on a narrow phone. They are tall, so that they are easy to hit.
          flex: 1,
          minHeight: isLow ? 72 : 116,
          alignItems: 'center',
          gap: 6,
          paddingHorizontal: 2,
          paddingVertical: 8,
        },
        active && { borderColor: color, backgroundColor: tint(color, '20') },
      ]}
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
    </TouchableCard>
  );
}
