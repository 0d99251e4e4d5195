import { getShiftDisplay } from '@/api/scheduling/shifts/shiftStatus';
import type { ScheduledShift } from '@/api/scheduling/shifts/shiftPage';
import { Avatar } from '@/components/basics/Avatar';
import { Column, Disc, Row } from '@/components/basics/Box';
import { Card } from '@/components/basics/Card';
import { Icon } from '@/components/basics/Icon';
import { Text } from '@/components/basics/Text';
import { WholeWords } from '@/components/basics/WholeWords';
import { StatusPill } from '@/components/shifts/cards/StatusPill';
import { colors } from '@/theme/tokens';

const PICTURE_SIZE = 52;

/** The shift's provider and its status. */
export function ProviderCard({ shift }: { shift: ScheduledShift }) {
  const { providerId, providerName, providerPhotoUrl, shiftType } = shift;
  const status = getShiftDisplay({
    status: shift.bubbleStatus,
    provider: providerId,
    confirmation: shift.confirmedAt,
    enroute: shift.enrouteTime,
    enroute_eta: shift.sharedEta,
    time_zone: shift.timeZone,
    clock_in: shift.clockInTime,
    clock_out: shift.clockOutTime,
    is_provider_gone: shift.isProviderGone,
  });
  return (
    <Card isRow gap={12}>
      {providerId ? (
        <Avatar name={providerName ?? ''} photo={providerPhotoUrl} size={PICTURE_SIZE} />
      ) : (
        <Disc
          size={PICTURE_SIZE}
          style={{ borderWidth: 2, borderStyle: 'dashed', borderColor: colors.hvRed }}
        >
          <Icon name="person-add-outline" size={22} color={colors.hvRed} />
        </Disc>
      )}
      <Row wrap fill justify="between" gap="sm">
        <Column gap={2} style={{ flexGrow: 1, flexShrink: 1 }}>
          <Text capitals size="caption" weight="semiBold" color="textQuiet">
            {providerId ? 'Assigned to' : 'Open shift'}
          </Text>
          <WholeWords size="heading" weight="bold" color={providerId ? 'textPrimary' : colors.hvRed}>
            {providerId ? (providerName ?? 'Provider') : 'No one assigned'}
          </WholeWords>
          <Text color="textSecondary">{shiftType || 'Unspecified role'}</Text>
        </Column>
        <StatusPill {...status} />
      </Row>
    </Card>
  );
}
