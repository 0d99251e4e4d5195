import { useWindowDimensions } from 'react-native';

import type { LookupHit } from '@/api/charts/chartLookup';
import { Column, Row } from '@/components/basics/Box';
import { Card } from '@/components/basics/Card';
import { Icon } from '@/components/basics/Icon';
import { Text } from '@/components/basics/Text';
import { Touchable } from '@/components/basics/Touchable';

import { dateText } from './dateTexts';
import { GENERATIONS, GenerationBadge } from './GenerationBadge';

interface ChartResultCardProps {
  item: LookupHit;
  onPress: () => void;
}

export function ChartResultCard({ item, onPress }: ChartResultCardProps) {
  const { fontScale } = useWindowDimensions();
  const { source, patientName, patientSex, patientAge, chiefComplaint, eventName, intakeTime, slug } = item;
  const sexAndAge = joined([patientSex?.charAt(0).toUpperCase(), patientAge], ' / ');
  const patient = joined([sexAndAge, chiefComplaint], ' · ');
  const encounter = joined([eventName, intakeTime && dateText(intakeTime), slug && `#${slug}`], ' · ');
  return (
    <Touchable onPress={onPress}>
      <Card isRow gap="sm" style={{ borderLeftWidth: 4, borderLeftColor: GENERATIONS[source].color }}>
        <Column fill gap="xs">
          <Row wrap gap="sm">
            <Text
              size="heading"
              weight="bold"
              // With large text the badge moves below the name: patients are told apart by their whole names.
              style={{ flexGrow: 1, flexShrink: 1, flexBasis: 120 * fontScale }}
            >
              {patientName}
            </Text>
            <GenerationBadge source={source} />
          </Row>
          {patient !== '' && <Text>{patient}</Text>}
          {encounter !== '' && (
            <Text size="note" color="textSecondary">
              {encounter}
            </Text>
          )}
        </Column>
        <Icon name="chevron-forward" color="iconSecondary" />
      </Card>
    </Touchable>
  );
}

/** Leaves out empty parts, but not the age 0. */
function joined(parts: (string | number | null | undefined)[], separator: string): string {
  return parts.filter((part) => part || part === 0).join(separator);
}
