import type { ReactNode } from 'react';

import { Column, Row } from '../basics/Box';
import { Icon, type IconName } from '../basics/Icon';
import { IconDisc } from '../basics/IconDisc';
import { Text } from '../basics/Text';
import { Touchable } from '../basics/Touchable';
import { WholeWords } from '../basics/WholeWords';
import type { ColorValue } from '../basics/useColor';

export interface ListRowProps {
  title: string;
  subtitle?: string;
  icon?: IconName;
  iconColor?: ColorValue;
  /** Shown in the icon's place, such as an Avatar. */
  left?: ReactNode;
  value?: string;
  valueColor?: ColorValue;
  /** Shown in the value's place. */
  badge?: ReactNode;
  /** Shown in the chevron's place, such as a Badge or an IconButton. */
  right?: ReactNode;
  /** Without it, the row can't be pressed. */
  onPress?: () => void;
  destructive?: boolean;
  /** Makes the title paler than that of other rows. */
  isQuiet?: boolean;
  /** For a row in a card that leaves space at its sides already. */
  isFlush?: boolean;
  disabled?: boolean;
}

export function ListRow({ onPress, disabled, ...content }: ListRowProps) {
  if (!onPress) return <RowContent {...content} />;
  return (
    <Touchable disabled={disabled} onPress={onPress}>
      <RowContent {...content} right={content.right ?? <Icon name="chevron-forward" color="textQuiet" />} />
    </Touchable>
  );
}

/** The content of a `ListRow`, for rows that do something else than open a screen. */
export function RowContent({
  title,
  subtitle,
  icon,
  iconColor = 'iconSecondary',
  left,
  value,
  valueColor = 'textQuiet',
  badge,
  right,
  destructive,
  isQuiet,
  isFlush,
}: Omit<ListRowProps, 'onPress' | 'disabled'>) {
  return (
    <Row padY={10} gap={12} padX={isFlush ? 0 : 'md'} style={{ minHeight: 60 }}>
      {left ?? (icon && <IconDisc icon={icon} color={destructive ? 'destructive' : iconColor} size={36} />)}
      <Column gap={2} fill>
        <Row wrap style={{ columnGap: 12 }}>
          <WholeWords
            weight="medium"
            color={destructive ? 'destructive' : isQuiet ? 'textQuiet' : 'textPrimary'}
            style={{ flexGrow: 1, flexShrink: 1, minWidth: 0 }}
          >
            {title}
          </WholeWords>
          {badge}
          {value ? (
            <Text shrink color={valueColor}>
              {value}
            </Text>
          ) : null}
        </Row>
        {subtitle ? (
          <Text size="note" color="textQuiet">
            {subtitle}
          </Text>
        ) : null}
      </Column>
      {right}
    </Row>
  );
}
