import type { ApprovalGroup } from '@/api/scheduling/requests/pools';
import { Badge } from '@/components/basics/Badge';
import { Column, Row } from '@/components/basics/Box';
import { Card } from '@/components/basics/Card';
import { CountBadge } from '@/components/basics/CountBadge';
import { SectionTitle } from '@/components/basics/SectionTitle';
import { Text } from '@/components/basics/Text';
import { BidderPoolPanel } from '@/components/scheduling/BidderPoolPanel';
import { useAssigning } from '@/components/scheduling/pool/useAssigning';
import { usePicks } from '@/components/scheduling/pool/usePicks';
import { FailedPart } from '@/components/states/FailedPart';
import { formatClocks } from '@/lib/time/time24';
import type { Zone } from '@/lib/time/zoneTime';

import { countBidders } from './useEventAdminData';

interface EventPendingBidsSectionProps {
  groups: ApprovalGroup[];
  timeZone: Zone;
  /** Whether the bids didn't load. */
  failed: boolean;
  onRetry: () => void;
}

/** The people who have bid on a day's shifts, to choose from. */
export function EventPendingBidsSection({ groups, timeZone, failed, onRetry }: EventPendingBidsSectionProps) {
  const { picksOf, toggle } = usePicks(groups);
  const { assign, isAssigning, decline } = useAssigning('EventAdmin');
  if (failed) return <FailedPart message="The bids didn't load." refresh={onRetry} />;
  if (groups.length === 0) return null;
  return (
    <Column gap="sm">
      <SectionTitle
        icon="people"
        iconColor="alert"
        title="Pending Bids"
        action={<CountBadge count={countBidders(groups)} />}
      />
      {groups.map((group) => (
        <Card key={group.groupKey} gap="md">
          <Row wrap justify="between" gap="sm">
            <Text weight="semiBold" numberOfLines={2} style={{ flexGrow: 1, flexShrink: 1, flexBasis: 180 }}>
              {describe(group, timeZone)}
            </Text>
            <Badge
              label={`${group.openingsRemaining} open`}
              tone={group.openingsRemaining === 0 ? 'success' : 'alert'}
            />
          </Row>
          <BidderPoolPanel
            group={group}
            selectedUserIds={picksOf(group)}
            onToggleSelect={(userId) => toggle(group, userId)}
            onAssignSelected={() => assign(group, [...picksOf(group)])}
            isAssigning={isAssigning(group)}
            onDeclineBidder={(userId) => decline(group, userId)}
          />
        </Card>
      ))}
    </Column>
  );
}

function describe(group: ApprovalGroup, zone: Zone): string {
  const { shiftType, startDate, endDate, facilityName, unitIdentifier } = group;
  const times = formatClocks([startDate, endDate], zone);
  return [shiftType || 'Shift', times, facilityName, unitIdentifier].filter(Boolean).join(' · ');
}
