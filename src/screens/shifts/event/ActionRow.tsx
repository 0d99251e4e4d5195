/*
 * Draws a list row with an icon on a tinted square, and passes presses on to the caller.
 */
import { Column } from '@/components/basics/Box';
import { Icon, type IconName } from '@/components/basics/Icon';
import { useColor, type ColorValue } from '@/components/basics/useColor';
import { ListRow } from '@/components/lists/ListRow';
import { tint } from '@/theme/tint';

interface ActionRowProps {
  icon: IconName;
  iconColor: ColorValue;
  label: string;
  onPress: () => void;
}

/** A row that opens one of the event's tools. */
export function ActionRow({ icon, iconColor, label, onPress }: ActionRowProps) {
  // Both the square and the icon take their color from iconColor, so one prop changes them
  // together and they can't drift apart.
  const background = tint(useColor(iconColor), '26');
  return (
    <ListRow
      left={
        <Column center radius="sm" background={background} style={{ width: 40, height: 40 }}>
          <Icon name={icon} size={22} color={iconColor} />
        </Column>
      }
      title={label}
      onPress={onPress}
    />
  );
}
