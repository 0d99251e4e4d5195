import type { ReactNode } from 'react';

import { Badge } from '@/components/basics/Badge';
import { Row } from '@/components/basics/Box';
import { Icon, type IconName } from '@/components/basics/Icon';
import { Text } from '@/components/basics/Text';
import { Touchable } from '@/components/basics/Touchable';
import { useColor } from '@/components/basics/useColor';
import { FieldFrame } from '@/components/fields/FieldFrame';
import { radii, spacing } from '@/theme/tokens';

interface PickedValueProps {
  label: string;
  icon: IconName;
  kind: 'Date' | 'Time';
  /** Null while there is none. */
  value: string | null;
  /** The time zone of a time, such as "EDT". */
  zoneName?: string;
  isWrong: boolean;
  onPress: () => void;
  /** Beside the value, such as a button that takes it back. */
  children?: ReactNode;
}

/** A date or a time as a row of its own; a tap opens its picker. */
export function PickedValue({
  label,
  icon,
  kind,
  value,
  zoneName,
  isWrong,
  onPress,
  children,
}: PickedValueProps) {
  const backgroundColor = useColor('inputBackground');
  const borderColor = useColor(isWrong ? 'error' : 'inputBorder');
  return (
    <FieldFrame label={label}>
      <Row style={{ backgroundColor, borderColor, borderWidth: isWrong ? 2 : 1, borderRadius: radii.sm }}>
        <Touchable
          accessibilityLabel={`${label}: ${[value ?? 'Not set yet', value && zoneName].filter(Boolean).join(' ')}`}
          onPress={onPress}
          style={{ flex: 1, minHeight: 56, paddingHorizontal: spacing.md, paddingVertical: spacing.sm }}
        >
          <Row gap="sm">
            <Icon name={icon} color="iconSecondary" />
            <Row fill wrap justify="between" style={{ columnGap: 8 }}>
              <Text color="textSecondary">{kind}</Text>
              <Row wrap gap="sm" style={{ rowGap: 0, marginLeft: 'auto', flexShrink: 1 }}>
                <Text
                  shrink
                  size={value ? 'heading' : 'body'}
                  weight={value ? 'semiBold' : 'regular'}
                  color={value ? (isWrong ? 'error' : 'textPrimary') : 'textQuiet'}
                >
                  {value ?? 'Not set yet'}
                </Text>
                {value && zoneName && <Badge label={zoneName} />}
              </Row>
            </Row>
            {!children && <Icon name="pencil" size={18} color="iconSecondary" />}
          </Row>
        </Touchable>
        {children}
      </Row>
    </FieldFrame>
  );
}
