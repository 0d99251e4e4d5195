import {
  hvivAppointment,
  isDone,
  updateHvivStatus,
  type HvivAppointment,
  type HvivStatus,
} from '@/api/projects/appointments';
import { Badge } from '@/components/basics/Badge';
import { Column, Row } from '@/components/basics/Box';
import { Button } from '@/components/basics/Button';
import { Card } from '@/components/basics/Card';
import type { IconName } from '@/components/basics/Icon';
import { IconText } from '@/components/basics/IconText';
import { Section } from '@/components/basics/SectionTitle';
import { Text } from '@/components/basics/Text';
import { Touchable } from '@/components/basics/Touchable';
import type { ColorValue } from '@/components/basics/useColor';
import { FormField } from '@/components/fields/FormField';
import { useSending } from '@/components/forms/useSending';
import { appointmentTime, HVIV_STATUSES, hvivStatusLooks } from '@/components/projects/appointmentLooks';
import { Columns } from '@/components/screen/Columns';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { EmptyState } from '@/components/states/EmptyState';
import { NotLoaded } from '@/components/states/NotLoaded';
import { useUnsentLine } from '@/components/states/notSentYet';
import { useLoaded } from '@/contexts/data/useLoaded';
import {
  discardClinicalNotes,
  useClinicalNotes,
  writeClinicalNotes,
  type ClinicalNotes,
} from '@/contexts/projects/clinicalNotes';
import { useAcceptAppointment } from '@/contexts/projects/useAcceptAppointment';
import { useAppointments } from '@/contexts/projects/useAppointments';
import type { ScreenProps } from '@/lib/navigation/routes';
import { formatPhoneNumber } from '@/lib/text/phoneNumber';
import { formatCalendarDay } from '@/lib/time/days';
import { askFirst } from '@/services/ask';
import { dial } from '@/services/dial';

import type { ProjectRoutes } from './routes';

/** One IV appointment: whom it is for, what was booked, and how far it has come. */
export function HVIVAppointmentDetailScreen({
  route,
  navigation,
}: ScreenProps<ProjectRoutes, 'HVIVAppointmentDetail'>) {
  const { appointmentId } = route.params;
  const loaded = useLoaded(hvivAppointment(appointmentId));
  // Until the appointment is loaded, it shows as in the list. Only the list is kept on the phone.
  const { own, open, oldSince } = useAppointments();
  const listed = [...own, ...open].find((appointment) => appointment.appointmentId === appointmentId);
  const [appointment, isOldSince] =
    loaded.data === undefined ? [listed, oldSince] : [loaded.data, loaded.oldSince];
  return (
    <Screen
      header={<ScreenHeader title="Appointment Details" onBack={navigation.goBack} />}
      oldSince={isOldSince}
      refresh={loaded.refresh}
      isRefreshing={loaded.isRefreshing}
    >
      {appointment ? (
        <Details appointment={appointment} />
      ) : (
        <NotLoaded {...loaded} empty={<Gone appointmentId={appointmentId} />} />
      )}
    </Screen>
  );
}

/** Shows when another provider may have the appointment now, and what became of the user's notes. */
function Gone({ appointmentId }: { appointmentId: string }) {
  const notes = useClinicalNotes(appointmentId);
  if (!notes?.refusal) {
    return (
      <EmptyState
        icon="water-outline"
        title="Appointment not found."
        message={
          !notes
            ? 'Someone else may have it now.'
            : notes.status === 'saved'
              ? 'Whoever has it now can read your notes.'
              : 'Your notes are on their way to whoever has it now.'
        }
      />
    );
  }
  const discard = () =>
    askFirst('Discard Notes', 'They are on this phone only. Discard them?', {
      yes: 'Discard',
      isDestructive: true,
      then: () => discardClinicalNotes(appointmentId),
    });
  return (
    <Section title="Clinical Notes">
      <Text>Your notes could not be saved. Pass them on to the office.</Text>
      <Card>
        <Text selectable>{notes.text}</Text>
      </Card>
      <Button kind="destructive" icon="trash-outline" label="Discard Notes" onPress={discard} />
    </Section>
  );
}

function Details({ appointment }: { appointment: HvivAppointment }) {
  const { customerName, customerPhone, customerEmail, waiverSigned, lineItems } = appointment;
  const { isInRoom, conciergeRoom, locationName, isPaid, paymentAmount, gratuity } = appointment;
  const status = hvivStatusLooks(appointment.status);
  return (
    <>
      <Row>
        <Badge icon={status.icon} label={status.label} tone={status.color} />
      </Row>
      <Columns width="text" most={2}>
        <Section title="Customer">
          <Card gap="sm">
            <Text size="title" weight="bold">
              {customerName}
            </Text>
            {customerPhone && (
              <Touchable
                accessibilityLabel={`Call ${customerName}`}
                onPress={() => void dial(customerPhone)}
                isInLine
              >
                <Fact icon="call-outline" text={formatPhoneNumber(customerPhone)} />
              </Touchable>
            )}
            {customerEmail && <Fact icon="mail-outline" text={customerEmail} />}
            <Fact
              icon={waiverSigned ? 'checkmark-circle' : 'alert-circle-outline'}
              color={waiverSigned ? 'success' : 'alert'}
              text={waiverSigned ? 'Waiver on file' : 'Waiver pending'}
            />
          </Card>
        </Section>
        <Section title="Appointment">
          <Card gap="sm">
            <Fact
              icon="calendar-outline"
              text={formatCalendarDay(appointment.date, 'Monday, January 5, 2026')}
            />
            <Fact icon="time-outline" text={appointmentTime(appointment)} />
            <Fact
              icon="location-outline"
              text={
                isInRoom ? `In-Room Service — Room ${conciergeRoom || 'TBD'}` : locationName || 'IV Lounge'
              }
            />
          </Card>
        </Section>
        {lineItems.length > 0 && (
          <Section title="Services">
            <Card gap="sm">
              {lineItems.map(({ id, itemName, qty, lineTotal }) => (
                <Line key={id} label={qty > 1 ? `${qty} × ${itemName}` : itemName} value={`$${lineTotal}`} />
              ))}
            </Card>
          </Section>
        )}
        <Section title="Payment">
          <Card gap="sm">
            <Row gap="md" justify="between">
              <Text color="textSecondary">Status</Text>
              <Badge label={isPaid ? 'Paid' : 'Pending'} tone={isPaid ? 'success' : 'warning'} />
            </Row>
            {paymentAmount !== undefined && <Line label="Amount" value={`$${paymentAmount.toFixed(2)}`} />}
            {Boolean(gratuity) && <Line label="Gratuity" value={`$${gratuity!.toFixed(2)}`} />}
          </Card>
        </Section>
      </Columns>
      {appointment.assignedProvider ? (
        <Work appointment={appointment} />
      ) : (
        <Offer appointment={appointment} />
      )}
    </>
  );
}

function Fact({ icon, text, color = 'iconMuted' }: { icon: IconName; text: string; color?: ColorValue }) {
  return (
    <IconText icon={icon} iconColor={color}>
      {text}
    </IconText>
  );
}

function Line({ label, value }: { label: string; value: string }) {
  return (
    <Row gap="md" justify="between" accessible>
      <Text shrink color="textSecondary">
        {label}
      </Text>
      <Text weight="medium">{value}</Text>
    </Row>
  );
}

/** Lets a provider accept the appointment. Another provider may have begun it, so their notes show first. */
function Offer({ appointment }: { appointment: HvivAppointment }) {
  const { accept, accepting } = useAcceptAppointment();
  return (
    <>
      {appointment.notes !== '' && (
        <Section title="Clinical Notes">
          <Card>
            <Text selectable>{appointment.notes}</Text>
          </Card>
        </Section>
      )}
      <Button
        icon="checkmark-circle-outline"
        label={accepting ? 'Accepting...' : 'Accept Appointment'}
        busy={accepting !== null}
        onPress={() => accept(appointment)}
      />
    </>
  );
}

const SAVE_STATES: Record<Exclude<ClinicalNotes['status'], 'error'>, string> = {
  idle: '',
  pending: 'Saving...',
  saving: 'Saving...',
  saved: 'Saved',
};

/** The notes and the steps of an appointment's own provider. */
function Work({ appointment }: { appointment: HvivAppointment }) {
  const { appointmentId } = appointment;
  const notes = useClinicalNotes(appointmentId);
  const saveStates = { ...SAVE_STATES, error: useUnsentLine() };
  const { run, isSending } = useSending();
  const { next } = hvivStatusLooks(appointment.status);
  const hasEnded = isDone(appointment);
  const move = (status: HvivStatus, failureMessage: string) =>
    void run(() => updateHvivStatus(appointmentId, status), {
      failureTitle: 'Error',
      failureMessage,
    });

  return (
    <>
      <FormField
        label="Clinical Notes"
        helperText={notes && (notes.refusal ?? saveStates[notes.status])}
        multiline
        placeholder="Add clinical notes..."
        disabled={hasEnded}
        value={notes && notes.status !== 'saved' ? notes.text : appointment.notes}
        onChangeText={(text) => writeClinicalNotes(appointmentId, text, appointment.notes)}
      />
      {!hasEnded && (
        <Column gap="md">
          {next && (
            <Button
              icon={next.icon}
              label={next.label}
              busy={isSending}
              onPress={() => {
                const { label } = HVIV_STATUSES[next.status];
                askFirst(label, `Update appointment status to "${label}"?`, {
                  yes: 'Confirm',
                  then: () => move(next.status, 'Failed to update status. Please try again.'),
                });
              }}
            />
          )}
          <Button
            kind="destructive"
            icon="close-circle-outline"
            label="Cancel Appointment"
            disabled={isSending}
            onPress={() =>
              askFirst('Cancel Appointment', 'Are you sure you want to cancel this appointment?', {
                yes: 'Yes, Cancel',
                no: 'No',
                isDestructive: true,
                then: () => move('cancelled', 'Failed to cancel appointment.'),
              })
            }
          />
        </Column>
      )}
    </>
  );
}
