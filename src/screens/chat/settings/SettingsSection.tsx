import type { ReactNode } from 'react';

import { Card } from '@/components/basics/Card';
import type { IconName } from '@/components/basics/Icon';
import { IconButton } from '@/components/basics/IconButton';
import { SectionTitle } from '@/components/basics/SectionTitle';

interface SettingsSectionProps {
  title: string;
  /** The button at the title's end, for users who may change the section. */
  action?: { icon: IconName; label: string; onPress: () => void };
  children: ReactNode;
}

export function SettingsSection({ title, action, children }: SettingsSectionProps) {
  return (
    <Card>
      <SectionTitle title={title} action={action && <IconButton {...action} color="accent" />} />
      {children}
    </Card>
  );
}
