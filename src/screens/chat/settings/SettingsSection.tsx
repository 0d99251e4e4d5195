import type { ReactNode } from 'react';

import { Column, Row } from '@/components/basics/Box';
import type { IconName } from '@/components/basics/Icon';
import { IconButton } from '@/components/basics/IconButton';
import { Text } from '@/components/basics/Text';

interface SettingsSectionProps {
  title: string;
  /** At the title's end, for who may change what stands below. */
  action?: { icon: IconName; label: string; onPress: () => void };
  children: ReactNode;
}

export function SettingsSection({ title, action, children }: SettingsSectionProps) {
  return (
    <Column gap="sm" background="surface" radius="md" pad="md">
      <Row gap="sm" style={{ minHeight: 32 }}>
        <Text fill size="note" weight="semiBold" color="textQuiet" capitals heading={2}>
          {title}
        </Text>
        {action && <IconButton {...action} color="accent" />}
      </Row>
      {children}
    </Column>
  );
}
