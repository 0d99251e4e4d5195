/*
 * Wraps content of the hub in a titled section with an optional "See all" at its head. The title
 * is repeated in the accessibility label, such as "See all: Channels", since several of these
 * links can be on one screen.
 */
import type { ReactNode } from 'react';

import { Row } from '@/components/basics/Box';
import { Icon } from '@/components/basics/Icon';
import { Section } from '@/components/basics/SectionTitle';
import { Text } from '@/components/basics/Text';
import { Touchable } from '@/components/basics/Touchable';
import { colors } from '@/theme/tokens';

interface HubSectionProps {
  title: string;
  /**
   * Without it the section has no link.
   */
  onSeeAll?: () => void;
  children: ReactNode;
}

export function HubSection({ title, onSeeAll, children }: HubSectionProps) {
  return (
    <Section
      title={title}
      action={
        onSeeAll && (
          <Touchable accessibilityLabel={`See all: ${title}`} onPress={onSeeAll}>
            <Row gap="xs">
              <Text size="label" weight="semiBold" color={colors.hvRed}>
                See all
              </Text>
              <Icon name="chevron-forward" size={16} color={colors.hvRed} />
            </Row>
          </Touchable>
        )
      }
    >
      {children}
    </Section>
  );
}
