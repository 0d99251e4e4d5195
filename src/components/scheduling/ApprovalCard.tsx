import type { PendingShiftRequest } from '@/api/scheduling/requests/requests';
import { Badge } from '@/components/basics/Badge';
import { Card } from '@/components/basics/Card';
import { useServerNow } from '@/contexts/data/useServerNow';
import { formatLength, formatShortAge } from '@/lib/time/relativeTime';
import { formatDateShort, formatTime24, formatTime24WithTz, labelOfEnd } from '@/lib/time/time24';
import { colors } from '@/theme/tokens';

import { Avatar } from '../basics/Avatar';
import { Column, Row } from '../basics/Box';
import { Icon } from '../basics/Icon';
import { IconText } from '../basics/IconText';
import { Text } from '../basics/Text';
import { Caption } from './request/Caption';
import { Decision, type DecisionProps } from './request/Decision';
import { RequesterFigures } from './request/RequesterFigures';

interface ApprovalCardProps extends Omit<DecisionProps, 'requestId'> {
  approval: PendingShiftRequest;
}

/** A provider's request for a shift, or to cover a colleague's, on which a scheduler decides. */
export function ApprovalCard({ approval, ...decide }: ApprovalCardProps) {
  const { requestId, requesterStats, notes, startDate } = approval;
  return (
    <Card gap="md">
      <Heading {...approval} />
      <Requester {...approval} />
      {requesterStats && <RequesterFigures stats={requesterStats} />}
      {startDate ? <ShiftTime {...approval} /> : null}
      {notes ? (
        <Row gap="sm" align="start">
          <Icon name="chatbubble-outline" color="textQuiet" />
          <Text fill numberOfLines={3} color="textSecondary" style={{ fontStyle: 'italic' }}>
            {`"${notes}"`}
          </Text>
        </Row>
      ) : null}
      <Decision requestId={requestId} {...decide} />
    </Card>
  );
}

const isCoverage = ({ requestType }: Pick<PendingShiftRequest, 'requestType'>) => requestType === 'coverage';

function Heading(approval: PendingShiftRequest) {
  const { eventName, shiftType } = approval;
  return (
    <Row wrap gap="sm" align="start" justify="between">
      <Text
        size="heading"
        weight="bold"
        numberOfLines={2}
        heading={2}
        style={{ flexGrow: 1, flexShrink: 1, flexBasis: 160 }}
      >
        {eventName && eventName !== 'Unknown Event' ? eventName : 'Shift Request'}
      </Text>
      <Badge
        label={(shiftType || (isCoverage(approval) ? 'Trade' : 'Bid')).toUpperCase()}

        isFilled
        tone={isCoverage(approval) ? colors.hvBlue : colors.hvRed}
      />
    </Row>
  );
}

function Requester(approval: PendingShiftRequest) {
  const { requesterName, requesterPhoto, originalProviderName, createdAt } = approval;
  const name = requesterName === 'Unknown' ? '' : requesterName;
  const now = useServerNow();
  const age = createdAt && formatShortAge(createdAt, now).replace('just', 'Just');
  return (
    <Row gap={12}>
      <Avatar name={name} photo={requesterPhoto} size={48} />
      <Column fill gap={2}>
        <Text size="action" weight="semiBold">
          {name || 'Loading...'}
        </Text>
        {isCoverage(approval) && originalProviderName && (
          <Text color="textSecondary">{`Covering for ${originalProviderName}`}</Text>
        )}
        <Text size="note" color="textQuiet">
          {`Requested ${age}`.trim()}
        </Text>
      </Column>
    </Row>
  );
}

function ShiftTime({ startDate, endDate, eventTimeZone: zone }: PendingShiftRequest) {
  return (
    <Column gap="xs">
      <Caption>SHIFT TIME</Caption>
      <Text weight="semiBold">{formatDateShort(startDate, zone)}</Text>
      <Row wrap justify="between" gap="sm">
        <Time label="Start" value={formatTime24(startDate, zone)} />
        {endDate ? (
          <IconText icon="arrow-forward" size="label" color="textSecondary">
            {formatLength(new Date(startDate), new Date(endDate))}
          </IconText>
        ) : null}
        <Time
          label={labelOfEnd('End', startDate, endDate, zone)}
          value={endDate ? formatTime24WithTz(endDate, zone) : ''}
        />
      </Row>
    </Column>
  );
}

function Time({ label, value }: { label: string; value: string }) {
  return (
    <Column>
      <Text size="note" color="textQuiet">
        {label}
      </Text>
      <Text size="title" weight="bold">
        {value}
      </Text>
    </Column>
  );
}
