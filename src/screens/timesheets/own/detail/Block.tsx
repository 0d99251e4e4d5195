import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';

import { Column, Row } from '@/components/basics/Box';
import { Divider } from '@/components/basics/Divider';
import { Icon, type IconName } from '@/components/basics/Icon';
import { SectionTitle } from '@/components/basics/SectionTitle';
import { Text } from '@/components/basics/Text';
import type { ColorValue } from '@/components/basics/useColor';
import { useColumns } from '@/components/screen/Columns';
import { tint } from '@/theme/tint';
import { colors, spacing } from '@/theme/tokens';

interface BlockProps {
  label?: string;
  icon?: IconName;
  /** At the end of the label's line. */
  right?: ReactNode;
  children?: ReactNode;
}

/** A part of a timesheet's page, below a thin line. */
export function Block({ label, icon, right, children }: BlockProps) {
  return (
    <Column gap="md">
      <Divider inset={0} />
      <Column gap="sm">
        {label && <SectionTitle title={label} icon={icon} action={right} />}
        {children}
      </Column>
    </Column>
  );
}

/** Several blocks. If they stand beside the other facts, the line above the first one is cut off. */
export function Blocks({ children }: { children: ReactNode }) {
  const isBeside = useColumns({ most: 2 }) > 1;
  const lineHeight = StyleSheet.hairlineWidth + spacing.md;
  return (
    <View style={isBeside && { overflow: 'hidden' }}>
      <Column gap="md" style={isBeside && { marginTop: -lineHeight }}>
        {children}
      </Column>
    </View>
  );
}

interface BannerProps {
  icon: IconName;
  label: string;
  text: string;
  color: 'destructive' | 'alert';
}

/** What somebody must know first, such as why a timesheet was rejected. */
export function Banner({ icon, label, text, color }: BannerProps) {
  const shade: ColorValue = tint(colors[color], '1F');
  return (
    <Row gap={12} pad={12} radius="md" align="start" background={shade} border={tint(colors[color], '66')}>
      <Icon name={icon} size={24} color={color} />
      <Column fill gap="xs">
        <Text capitals size="caption" weight="bold" color={color} heading={2}>
          {label}
        </Text>
        <Text>{text}</Text>
      </Column>
    </Row>
  );
}
