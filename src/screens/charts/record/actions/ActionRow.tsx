import type { ReactNode } from 'react';

import { Column, Row } from '@/components/basics/Box';
import { Icon, type IconName } from '@/components/basics/Icon';
import { Spinner } from '@/components/basics/Spinner';
import { Touchable } from '@/components/basics/Touchable';
import { type ColorValue } from '@/components/basics/useColor';
import { Switch } from '@/components/fields/Switch';
import { ListRow, RowContent } from '@/components/lists/ListRow';
import { spacing } from '@/theme/tokens';

/** The color of steps that are done. */
export const DONE = '#22c55e';
/** The color of steps that wait for somebody else, or went wrong on the way. */
export const WAITS = '#f59e0b';

interface ActionRowProps {
  icon: IconName;
  iconColor?: ColorValue;
  title: string;
  subtitle?: string;
  /** Left out if the row only shows something. */
  onPress?: () => void;
  disabled: boolean;
  isDone?: boolean;
  /** The step is to be done before the chart is completed. */
  isNeeded?: boolean;
}

/** A step of documenting or closing a chart. */
export function ActionRow({ isDone, isNeeded, iconColor, ...row }: ActionRowProps) {
  return (
    <ListRow
      {...row}
      iconColor={iconColor ?? (isNeeded ? 'primary' : undefined)}
      right={isDone ? <DoneMark /> : undefined}
    />
  );
}

function DoneMark() {
  return <Icon name="checkmark-circle" size={24} color={DONE} />;
}

interface SwitchActionRowProps extends Pick<ActionRowProps, 'icon' | 'iconColor' | 'title' | 'subtitle'> {
  value: boolean;
  color?: ColorValue;
  onValueChange: (value: boolean) => void;
  isSaving: boolean;
  disabled: boolean;
  /** Called for a tap beside the switch. Only a tap on the switch itself flips it, since that may call people. */
  onPress?: () => void;
}

export function SwitchActionRow({
  value,
  color,
  onValueChange,
  isSaving,
  disabled,
  onPress,
  ...content
}: SwitchActionRowProps) {
  const right: ReactNode = isSaving ? (
    <Row center style={{ width: 52 }}>
      <Spinner label={`Saving ${content.title}`} />
    </Row>
  ) : (
    <Switch
      label={content.title}
      value={value}
      color={color}
      onValueChange={onValueChange}
      disabled={disabled}
    />
  );
  return (
    <Row style={{ paddingRight: spacing.md }}>
      {onPress ? (
        <Touchable disabled={disabled} onPress={onPress} style={{ flex: 1 }}>
          <RowContent {...content} />
        </Touchable>
      ) : (
        <Column fill style={disabled && { opacity: 0.45 }}>
          <RowContent {...content} />
        </Column>
      )}
      {right}
    </Row>
  );
}
