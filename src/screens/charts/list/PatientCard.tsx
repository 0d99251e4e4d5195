import { memo } from 'react';
import { useWindowDimensions } from 'react-native';

import type { ChartCard } from '@/api/charts/eventCharts';
import { cardGuardianState, cardStatus } from '@/api/charts/rules/cardStatus';
import { displayDisposition } from '@/api/charts/rules/dispositions';
import { guardianToneColor } from '@/api/charts/rules/guardianState';
import { Column, Row } from '@/components/basics/Box';
import { CountBadge } from '@/components/basics/CountBadge';
import { Icon } from '@/components/basics/Icon';
import { Text } from '@/components/basics/Text';
import { WholeWords } from '@/components/basics/WholeWords';
import { Touchable } from '@/components/basics/Touchable';
import { useStatusInk } from '@/components/basics/useColor';
import { PatientDisc } from '@/components/charts/PatientDisc';
import { StatusStrip } from '@/components/charts/StatusStrip';
import { UnsentLine } from '@/components/charts/UnsentLine';
import type { useOpenChart } from '@/components/charts/useOpenChart';
import { useServerNow } from '@/contexts/data/useServerNow';
import { formatDateTime24, formatTime24 } from '@/lib/time/time24';
import type { Zone } from '@/lib/time/zoneTime';
import { useAppSettings } from '@/theme/AppSettings';
import { tint } from '@/theme/tint';

interface PatientCardProps {
  card: ChartCard;
  zone: Zone;
  /** How many messages about the patient the user hasn't read. */
  unread?: number;
  seenApprovals: ReadonlySet<string>;
  onOpen: ReturnType<typeof useOpenChart>;
}

/** A patient in the list, to be read at arm's length: how urgent, who, what for, since when. */
export const PatientCard = memo(function PatientCard({
  card,
  zone,
  unread = 0,
  seenApprovals,
  onOpen,
}: PatientCardProps) {
  const { id: chartId, patientName, isMine, isCompleted, intakeTime, isDeletionPending } = card;
  const { fontScale } = useWindowDimensions();
  return (
    <Touchable onPress={() => void onOpen({ chartId, patientName, isMine, isCompleted })}>
      <Column
        background="surface"
        border={isDeletionPending ? 'destructive' : true}
        radius="md"
        style={{ overflow: 'hidden' }}
      >
        <Row gap="md" pad="md" align="start">
          <PatientDisc name={patientName} triageLevel={card.triageLevel} isCompleted={isCompleted} />
          <Column fill gap="xs">
            <Row wrap gap="sm" align="start" style={{ rowGap: 0 }}>
              <Text
                shrink
                size="heading"
                weight="bold"
                align="left"
                numberOfLines={2}
                style={{ flexGrow: 1, flexBasis: NAME_WIDTH * Math.max(1, fontScale) }}
              >
                {patientName || 'Unknown Patient'}
              </Text>
              <Text size="heading" weight="semiBold">
                {intakeTime ? (isDeletionPending ? formatDateTime24 : formatTime24)(intakeTime, zone) : ''}
              </Text>
            </Row>
            <Row gap="sm">
              <Column fill gap={6}>
                <WholeWords size="action" numberOfLines={2}>
                  {card.chiefComplaint}
                </WholeWords>
                <Facts card={card} />
              </Column>
              <CountBadge count={unread} />
              <Icon name="chevron-forward" color="iconSecondary" />
            </Row>
          </Column>
        </Row>
        <Status card={card} zone={zone} seenApprovals={seenApprovals} />
        <UnsentLine chartId={chartId} />
      </Column>
    </Touchable>
  );
});

/** A longer name wraps beside the intake time. With large text, the time moves below the name. */
const NAME_WIDTH = 110;

function ageAndSex({ patientAge, patientSex }: ChartCard): string {
  const age = patientAge === null ? '' : `${patientAge}yo`;
  return [age, patientSex.charAt(0).toUpperCase()].filter(Boolean).join(' ');
}

function Status({ card, zone, seenApprovals }: Pick<PatientCardProps, 'card' | 'zone' | 'seenApprovals'>) {
  const { theme } = useAppSettings();
  const now = useServerNow(card.dischargeTime !== null);
  const guardian = cardGuardianState(card, seenApprovals);
  if (!guardian) return <StatusStrip {...cardStatus(card, now, zone)} />;
  const { cardLabel, icon, tone } = guardian;
  return <StatusStrip label={cardLabel} icon={icon} color={guardianToneColor(tone, theme)} />;
}

const AMBER = '#f59e0b';

function Facts({ card }: { card: ChartCard }) {
  const person = ageAndSex(card);
  return (
    <Row wrap gap={6}>
      {person !== '' && (
        <Text weight="medium" color="textSecondary">
          {person}
        </Text>
      )}
      {card.isMinor && <Flag label="Minor" color={AMBER} />}
      {card.alcoholInvolved && <Flag label="Alcohol" color={AMBER} />}
      {card.consultRequested && <Flag label="MD Consult" color="#a855f7" />}
      {card.disposition && <Flag label={displayDisposition(card.disposition)} />}
    </Row>
  );
}

function Flag({ label, color }: { label: string; color?: string }) {
  const ink = useStatusInk(color ?? '#808080');
  return (
    <Row
      padX="sm"
      padY={2}
      radius="sm"
      border={color ? tint(color, '66') : 'inputBorder'}
      background={color ? tint(color, '1A') : undefined}
    >
      <Text size="note" weight="semiBold" color={color ? ink : 'textSecondary'}>
        {label}
      </Text>
    </Row>
  );
}
