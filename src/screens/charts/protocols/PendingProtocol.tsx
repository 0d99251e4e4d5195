import { useNavigation } from '@react-navigation/native';
import type { ReactNode } from 'react';

import { Column, Disc, Row } from '@/components/basics/Box';
import { Card } from '@/components/basics/Card';
import { Icon } from '@/components/basics/Icon';
import { SectionTitle } from '@/components/basics/SectionTitle';
import { Text } from '@/components/basics/Text';
import { useStatusInk } from '@/components/basics/useColor';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { tint } from '@/theme/tint';

interface PendingProtocolProps {
  title: string;
  color: `#${string}`;
  /** Above the card. */
  banner?: ReactNode;
  heading: string;
  state: string;
  announcement: string;
  plans: string[];
  /** What the crew should do until the protocol has steps. */
  children: ReactNode;
}

/** Stands in for a protocol whose steps are still being decided. */
export function PendingProtocol({
  title,
  color,
  banner,
  heading,
  state,
  announcement,
  ...rest
}: PendingProtocolProps) {
  const { goBack } = useNavigation();
  const ink = useStatusInk(color);
  return (
    <Screen header={<ScreenHeader title={title} titleColor={ink} onBack={goBack} />}>
      {banner}
      <Column background="surface" border={tint(color, '50')} radius="lg" pad="lg" gap="md">
        <Column align="center" gap="md">
          <Disc size={76} background={tint(color, '15')}>
            <Icon name="construct-outline" size={36} color={ink} />
          </Disc>
          <Text size="heading" weight="bold" align="center" heading={2}>
            {heading}
          </Text>
          <Text color="textSecondary" align="center">
            {state}
          </Text>
        </Column>
        <Text weight="semiBold">{announcement}</Text>
        <Column gap="sm" role="list">
          {rest.plans.map((plan) => (
            <Row key={plan} role="listitem" align="start" gap={12}>
              <Disc size={6} background={color} style={{ marginTop: 7 }} />
              <Text fill color="textSecondary">
                {plan}
              </Text>
            </Row>
          ))}
        </Column>
      </Column>
      {rest.children}
    </Screen>
  );
}

interface MeanwhileProps {
  title: string;
  text: string;
  hasIcon?: boolean;
}

export function Meanwhile({ title, text, hasIcon }: MeanwhileProps) {
  return (
    <Card pad="lg">
      <SectionTitle title={title} icon={hasIcon ? 'information-circle-outline' : undefined} />
      <Text>{text}</Text>
    </Card>
  );
}
