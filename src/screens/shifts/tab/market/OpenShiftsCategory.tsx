/*
 * Lists the open shifts, with IV appointments below them, and handles the provider's answers.
 * "Interested" goes straight to `answer`, while a refusal first passes through the decline sheet,
 * which settles which of two states is sent. `answer` makes the row leave and opens the
 * confirmation before the server replies, then takes the confirmation back if the answer didn't
 * count. `confirmed` and `declined` hold the shift that each sheet is about, and null closes it.
 */
import { useNavigation } from '@react-navigation/native';
import { useEffect, useEffectEvent, useState } from 'react';

import type { OpenShift } from '@/api/marketplace/openShifts';
import type { ResponseState } from '@/api/marketplace/responses';
import { Section } from '@/components/basics/SectionTitle';
import { LoadedList } from '@/components/lists/LoadedList';
import { useAppToast } from '@/components/overlays/AppToastProvider';
import { HVIVAppointmentCard } from '@/components/projects/HVIVAppointmentCard';
import { Columns, useColumns } from '@/components/screen/Columns';
import { FRAME_WIDTHS } from '@/components/screen/frameWidths';
import { ShiftCard } from '@/components/shifts/cards/ShiftCard';
import { EmptyState } from '@/components/states/EmptyState';
import { NotLoaded } from '@/components/states/NotLoaded';
import { useServerNow } from '@/contexts/data/useServerNow';
import { useAcceptAppointment } from '@/contexts/projects/useAcceptAppointment';
import { useOneAtATime } from '@/lib/state/useOneAtATime';
import { dayHeading } from '@/lib/time/dayHeading';
import { explainError } from '@/lib/text/errorText';
import { showAlert } from '@/services/alert';

import type { CategoryProps } from '../categories';
import { InterestConfirmationSheet } from './InterestConfirmationSheet';
import { InterestDeclineSheet } from './InterestDeclineSheet';
import { SlideAway, useLeaving } from './leaving';

/** The open shifts and appointments that the provider may take. */
export function OpenShiftsCategory({ trading, appointments }: CategoryProps) {
  const { openShifts, conflictOf } = trading;
  const [confirmed, setConfirmed] = useState<OpenShift | null>(null);
  const [declined, setDeclined] = useState<OpenShift | null>(null);
  const columns = useColumns({ most: 2 });
  // The list draws `shown` rather than the loaded data, so that a row can still be there while it
  // slides away. `finish` is called once the slide is over.
  const { shown, isLeaving, leave, finish } = useLeaving(openShifts.data, keyOf);
  const now = useServerNow();
  // `setConfirmed` is passed as it is, because `confirm` takes an update function and needs the
  // shift shown at that moment.
  const answer = useAnswers(trading, { confirm: setConfirmed, leave });
  useFreshList(openShifts);

  // Day headings are given only for a single column. With no open shifts but some appointments,
  // the empty state is a blank fragment, since "No open shifts" would stand above things that can
  // be taken. In the footer, a failure to load appointments comes before any that are held.
  return (
    <>
      <LoadedList
        {...openShifts}
        data={shown}
        columns={columns}
        maxWidth={FRAME_WIDTHS.wide}
        keyOf={keyOf}
        headingOf={
          columns > 1 ? undefined : ({ startDate, timeZone }) => dayHeading(startDate, timeZone, now)
        }
        renderItem={(shift) => (
          <SlideAway isLeaving={isLeaving(shift)} onGone={() => finish(shift)}>
            <OpenShiftCard
              shift={shift}
              hasConflict={conflictOf(shift) !== null}
              onInterested={() => void answer(shift, 'interested')}
              onDecline={() => setDeclined(shift)}
            />
          </SlideAway>
        )}
        empty={
          appointments.open.length > 0 ? (
            <></>
          ) : (
            <EmptyState icon="briefcase-outline" title="No open shifts available at this time." />
          )
        }
        footer={
          appointments.failed ? (
            <NotLoaded {...appointments} failedTitle="IV appointments didn't load" />
          ) : appointments.open.length > 0 ? (
            <OpenAppointments open={appointments.open} />
          ) : undefined
        }
      />
      <InterestConfirmationSheet source={confirmed} onClose={() => setConfirmed(null)} />
      <InterestDeclineSheet
        source={declined}
        onClose={() => setDeclined(null)}
        onPick={(choice) => {
          // `declined` is the value from this render, so it still holds the shift after the state
          // is set to null. A tap after the next render finds null and sends nothing.
          setDeclined(null);
          // The sheet can still be tapped while it slides away.
          if (declined)
            void answer(declined, choice === 'skip_this_one' ? 'not_interested' : 'not_available');
        }}
      />
    </>
  );
}

/**
 * `accepting` holds the id of the appointment being accepted, so only that card shows as busy.
 */
function OpenAppointments({ open }: Pick<CategoryProps['appointments'], 'open'>) {
  const { navigate } = useNavigation();
  const { accept, accepting } = useAcceptAppointment();
  return (
    <Section title="IV Appointments">
      <Columns most={2}>
        {open.map((appointment) => (
          <HVIVAppointmentCard
            key={appointment.appointmentId}
            appointment={appointment}
            accepting={accepting === appointment.appointmentId}
            onAccept={() => accept(appointment)}
            onPress={() => navigate('HVIVAppointmentDetail', { appointmentId: appointment.appointmentId })}
          />
        ))}
      </Columns>
    </Section>
  );
}

/**
 * One key for a whole pool of shifts. The list, the leaving rows and the guard in `useAnswers` all
 * go by it, so they must keep using the same field.
 */
const keyOf = ({ groupKey }: OpenShift) => groupKey;

/** The tab counts the list long before it is opened. What failed then is tried again. */
function useFreshList({ failed, oldSince, refresh }: CategoryProps['trading']['openShifts']): void {
  // An effect event sees the latest `failed`, `oldSince` and `refresh` without being a dependency
  // of the effect. A list that loaded well and isn't old is left alone.
  const tryAgain = useEffectEvent(() => {
    if (failed || oldSince) refresh();
  });
  // Runs on mount only. If it ran again on each change of `failed`, a refresh that keeps failing
  // would start itself over and over.
  useEffect(() => tryAgain(), []);
}

interface OpenShiftCardProps {
  shift: OpenShift;
  hasConflict: boolean;
  onInterested: () => void;
  onDecline: () => void;
}

function OpenShiftCard({ shift, hasConflict, onInterested, onDecline }: OpenShiftCardProps) {
  // `notes` is taken out so that the card learns only whether there are any, not what they say. An
  // empty facility name becomes undefined for `assignedFacility`.
  const { facilityName, notes, ...facts } = shift;
  return (
    <ShiftCard
      variant="provider"
      {...facts}
      facilityName={facilityName}
      assignedFacility={facilityName || undefined}
      notesPresent={Boolean(notes)}
      hasConflict={hasConflict}
      onPickInterest={onInterested}
      onRequestDecline={onDecline}
    />
  );
}

/**
 * `interested` has no entry because the confirmation sheet already gives that news.
 */
const TOASTS: Partial<Record<ResponseState, [title: string, body: string]>> = {
  not_interested: ['Marked Not Interested', 'You can undo this anytime in My Responses.'],
  not_available: [
    'Time blocked',
    'This window is now blocked on your schedule. Manage it in My Responses → My Availability.',
  ],
};

interface Effects {
  /**
   * Takes a function of the shift now shown, so that a late reply can check whose confirmation is
   * open before it closes it.
   */
  confirm: (update: (shown: OpenShift | null) => OpenShift | null) => void;
  leave: (shift: OpenShift) => void;
}

/** Sends the provider's answer to a pool of shifts, once, and tells them what became of it. */
function useAnswers({ conflictOf, respond }: CategoryProps['trading'], { confirm, leave }: Effects) {
  const { showToast } = useAppToast();
  const [, runAlone] = useOneAtATime();

  async function answer(shift: OpenShift, state: ResponseState): Promise<void> {
    // Only interest is checked for overlaps. A refusal is let through, since declining a shift
    // that clashes with another is no problem.
    const conflict = state === 'interested' && conflictOf(shift);
    if (conflict) {
      showAlert(
        'Schedule Conflict',
        `This shift overlaps with your shift at ${conflict.eventName}. You can't be in the pool for overlapping shifts.`,
      );
      return;
    }
    // Closes the confirmation only if it is still about this shift. If the provider answers A and
    // then B, and A fails late, the shift shown is B, so B's confirmation stays open.
    const unconfirm = () => confirm((shown) => (shown === shift ? null : shown));
    // Comes after the conflict check, so a row that is turned away for an overlap stays where it
    // is.
    leave(shift);
    if (state === 'interested') confirm(() => shift);
    try {
      // A result of 0 is no error: the request went through, but no shift in the pool took the
      // answer. It gets its own message and must return here, or a refusal would still show its
      // toast.
      if ((await respond(shift, state)) === 0) {
        unconfirm();
        showAlert('No longer open', 'This shift has since been filled or withdrawn.');
        return;
      }
      const toast = TOASTS[state];
      if (toast) showToast(...toast);
    } catch (error) {
      // Runs before the alert, so that the provider isn't told of success and failure at once.
      unconfirm();
      showAlert("Couldn't save", explainError(error, 'Please try again.'));
    }
  }
  // The key is the pool and not the answer, so "interested" and a refusal for the same pool fall
  // under one guard, while different pools have different keys.
  return (shift: OpenShift, state: ResponseState) => runAlone(() => answer(shift, state), shift.groupKey);
}
