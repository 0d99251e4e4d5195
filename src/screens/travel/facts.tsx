import type { ReactNode } from 'react';

import { Column, Row } from '@/components/basics/Box';
import { Divider } from '@/components/basics/Divider';
import { SectionTitle } from '@/components/basics/SectionTitle';
import { Text } from '@/components/basics/Text';
import { TextButton } from '@/components/basics/TextButton';
import { useColumns } from '@/components/screen/Columns';
import { formatPhoneNumber } from '@/lib/text/phoneNumber';
import { dial } from '@/services/dial';
import { spacing } from '@/theme/tokens';

/** A part of a card, under a line. Its facts stand side by side on a tablet. */
export function Part({ title, children }: { title: string; children: ReactNode }) {
  return (
    <Column gap="sm">
      <Divider inset={0} />
      <SectionTitle title={title} />
      <Facts>{children}</Facts>
    </Column>
  );
}

export function Facts({ children }: { children: ReactNode }) {
  return (
    <Row wrap align="start" style={{ rowGap: spacing.sm }}>
      {children}
    </Row>
  );
}

interface FactProps {
  label: string;
  /** Without a value or `children`, the fact doesn't show. */
  value: string | null;
  /** For codes that people type elsewhere, such as a confirmation number. */
  isCode?: boolean;
  /** Below the value. */
  children?: ReactNode;
}

export function Fact({ label, value, isCode, children }: FactProps) {
  const columns = useColumns({ width: 'text', least: 210 });
  if (!value && !children) return null;
  return (
    <Column gap={2} style={{ width: `${100 / columns}%`, paddingRight: spacing.sm }}>
      <Text capitals size="caption" weight="semiBold" color="textSecondary">
        {label}
      </Text>
      {value && (
        <Text selectable size={isCode ? 'heading' : 'body'} style={isCode && { fontFamily: 'monospace' }}>
          {value}
        </Text>
      )}
      {children}
    </Column>
  );
}

/** A phone number. A tap calls it. */
export function PhoneLink({ phone, name }: { phone: string; name: string }) {
  return (
    <TextButton
      size="body"
      label={formatPhoneNumber(phone)}
      accessibilityLabel={`Call ${name}`}
      onPress={() => void dial(phone)}
      style={{ alignSelf: 'flex-start' }}
    />
  );
}
