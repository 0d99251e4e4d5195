import { SwitchTrack } from '../fields/Switch';
import { Touchable } from '../basics/Touchable';
import type { ColorValue } from '../basics/useColor';
import { RowContent, type ListRowProps } from './ListRow';

export interface SwitchRowProps extends Pick<
  ListRowProps,
  'title' | 'subtitle' | 'icon' | 'iconColor' | 'isFlush' | 'disabled'
> {
  value: boolean;
  onValueChange: (value: boolean) => void;
  /** The color of the switch while it is on. */
  color?: ColorValue;
}

/** A setting that is on or off; a tap anywhere on the row flips it. */
export function SwitchRow({ value, onValueChange, color, disabled, ...content }: SwitchRowProps) {
  return (
    <Touchable
      accessibilityLabel={content.title}
      accessibilityHint={content.subtitle}
      accessibilityRole="switch"
      aria-checked={value}
      disabled={disabled}
      onPress={() => onValueChange(!value)}
    >
      <RowContent {...content} right={<SwitchTrack on={value} color={color} />} />
    </Touchable>
  );
}
