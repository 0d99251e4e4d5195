import type { ReactNode } from 'react';

import type { ChartCard } from '@/api/charts/eventCharts';
import { initialsOf } from '@/lib/text/initials';

import { Column, Row } from '../basics/Box';
import { CountBadge } from '../basics/CountBadge';
import { Icon } from '../basics/Icon';
import { Text } from '../basics/Text';
import { Touchable } from '../basics/Touchable';
import { useIsTight } from '../basics/useTextRoom';
import { WholeWords } from '../basics/WholeWords';
import { PatientDisc } from './PatientDisc';

interface PatientSummaryProps {
  patient: Pick<ChartCard, 'patientName' | 'patientAge' | 'patientSex' | 'triageLevel'>;
  details: string;
  unread?: number;
  /** Beside the initials. */
  children?: ReactNode;
  onPress: () => void;
}

/** A patient in a list. Others may see the screen, so it shows initials and not the name. */
export function PatientSummary({ patient, details, unread = 0, children, onPress }: PatientSummaryProps) {
  const { patientName, triageLevel } = patient;
  // On a narrow screen with large text, the patient's complaint needs the room.
  const isTight = useIsTight();
  return (
    <Touchable onPress={onPress} style={{ minHeight: 64 }}>
      <Row gap="md" pad="md">
        <PatientDisc name={patientName} triageLevel={triageLevel} />
        <Column fill gap={2}>
          <Row wrap gap="sm">
            <Text size="heading" weight="bold">
              {initialsOf(patientName || 'U')}
            </Text>
            <Text weight="semiBold" color="textSecondary">
              {sexAndAge(patient)}
            </Text>
            {children}
            {isTight && <CountBadge count={unread} />}
          </Row>
          <WholeWords numberOfLines={3}>{details}</WholeWords>
        </Column>
        {!isTight && <CountBadge count={unread} />}
        {!isTight && <Icon name="chevron-forward" color="iconSecondary" />}
      </Row>
    </Touchable>
  );
}

/** Such as "M/34". An unknown sex is left out. */
function sexAndAge({ patientSex, patientAge }: PatientSummaryProps['patient']): string {
  const sex = patientSex.startsWith('U') ? '' : patientSex.charAt(0);
  return [sex, patientAge].filter((part) => part !== '' && part !== null).join('/');
}
