import type { ReactNode } from 'react';

import { Row } from '@/components/basics/Box';
import { Card } from '@/components/basics/Card';
import { SectionTitle } from '@/components/basics/SectionTitle';
import { Text } from '@/components/basics/Text';
import type { ColorValue } from '@/components/basics/useColor';

export function DetailSection({ title, children }: { title: string; children: ReactNode }) {
  return (
    <Card gap="md">
      <SectionTitle title={title} />
      {children}
    </Card>
  );
}

interface DetailRowProps {
  label: string;
  value: string | null | undefined;
  valueColor?: ColorValue;
}

export function DetailRow({ label, value, valueColor = 'textPrimary' }: DetailRowProps) {
  return (
    <Row accessible wrap align="start" justify="between" style={{ columnGap: 16 }}>
      <Text color="textSecondary">{label}</Text>
      <Text shrink weight="medium" color={valueColor} align="right" style={{ marginLeft: 'auto' }}>
        {value || '—'}
      </Text>
    </Row>
  );
}
