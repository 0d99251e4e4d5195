import type { HvivAppointment } from '@/api/projects/appointments';
import { Badge } from '@/components/basics/Badge';
import { Column, Row } from '@/components/basics/Box';
import { Button } from '@/components/basics/Button';
import { Card } from '@/components/basics/Card';
import type { IconName } from '@/components/basics/Icon';
import { IconText } from '@/components/basics/IconText';
import { Text } from '@/components/basics/Text';
import { Touchable } from '@/components/basics/Touchable';
import { formatCalendarDay } from '@/lib/time/days';

import { appointmentTime, hvivStatusLooks, IV_BLUE } from './appointmentLooks';

interface HVIVAppointmentCardProps {
  appointment: HvivAppointment;
  onPress: () => void;
  /** Takes over an appointment that nobody holds. */
  onAccept?: () => void;
  accepting?: boolean;
}

export function HVIVAppointmentCard({
  appointment,
  onPress,
  onAccept,
  accepting = false,
}: HVIVAppointmentCardProps) {
  const { customerName, isInRoom, lineItems, waiverSigned } = appointment;
  const status = hvivStatusLooks(appointment.status);
  return (
    <Card>
      <Touchable onPress={onPress}>
        <Column gap="sm">
          <Row wrap gap="sm" justify="between">
            <Row wrap gap="sm" style={{ flexShrink: 1 }}>
              <Badge icon="water" label="IV" tone={IV_BLUE} isFilled />
              <Text shrink size="heading" weight="semiBold">
                {customerName}
              </Text>
            </Row>
            <Badge label={status.label} tone={status.color} capitals />
          </Row>
          <Fact icon="location-outline" text={placeOf(appointment)} />
          <Row wrap gap="md">
            <Fact icon="calendar-outline" text={formatCalendarDay(appointment.date, 'Mon, Jan 5')} />
            <Fact icon="time-outline" text={appointmentTime(appointment)} />
            <Badge label={isInRoom ? 'In-Room' : 'Lounge'} />
          </Row>
          {lineItems.length > 0 && (
            <Fact icon="medkit-outline" text={lineItems.map(({ itemName }) => itemName).join(', ')} />
          )}
          {!waiverSigned && (
            <IconText icon="warning-outline" iconColor="alert" weight="medium">
              Waiver not signed
            </IconText>
          )}
        </Column>
      </Touchable>
      {onAccept && (
        <Button
          icon="checkmark-circle-outline"
          label={accepting ? 'Accepting...' : 'Accept Appointment'}
          disabled={accepting}
          onPress={onAccept}
        />
      )}
    </Card>
  );
}

function placeOf({ isInRoom, conciergeRoom, locationName }: HvivAppointment): string {
  return isInRoom && conciergeRoom ? `Room ${conciergeRoom}` : locationName || 'IV Lounge';
}

function Fact({ icon, text }: { icon: IconName; text: string }) {
  return (
    <IconText icon={icon} color="textSecondary">
      {text}
    </IconText>
  );
}
