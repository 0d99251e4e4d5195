import { SwitchTrack } from '../fields/Switch';
import { Touchable } from '../basics/Touchable';
import { RowContent, type ListRowProps } from './ListRow';

export interface SwitchRowProps extends Pick<
  ListRowProps,
  'title' | 'subtitle' | 'icon' | 'iconColor' | 'disabled'
> {
  value: boolean;
  onValueChange: (value: boolean) => void;
}

/** A setting that is on or off; a tap anywhere on the row flips it. */
export function SwitchRow({ value, onValueChange, disabled, ...content }: SwitchRowProps) {
  return (
    <Touchable
      accessibilityLabel={content.title}
      accessibilityHint={content.subtitle}
      accessibilityRole="switch"
      aria-checked={value}
      disabled={disabled}
      onPress={() => onValueChange(!value)}
    >
      <RowContent {...content} right={<SwitchTrack on={value} />} />
    </Touchable>
  );
}
