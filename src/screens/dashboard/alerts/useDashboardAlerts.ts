/*
 * Builds the dashboard's alerts from shift state, loaded treatments and drafts of charts. Small
 * hooks each yield an alert, a list of them or null; the exported hook joins them in a fixed
 * order, drops nulls and dismissed ids, and returns the rest with a dismiss function. Dismissals
 * live only in component state and are matched by id, so the way an id is built decides when an
 * alert may show again.
 */
import { useFocusEffect, useNavigation } from '@react-navigation/native';
import { useCallback, useState } from 'react';

import { treatmentsNeedingNotes } from '@/api/charts/myCharts';
import { findUncharted, findUnsavedCharts } from '@/api/charts/uncharted';
import { getConfirmationAlertMessage, isConfirmAlertRequired } from '@/api/shifts/timing';
import { useOpenFieldChart } from '@/components/crew/patient/begunCharts';
import { startFieldChart } from '@/components/crew/patient/patientOfCall';
import { useFoundDrafts } from '@/contexts/data/useFoundDrafts';
import { useLoaded } from '@/contexts/data/useLoaded';
import { useAuth } from '@/contexts/session/AuthProvider';
import { useShift } from '@/contexts/shifts/ShiftProvider';
import { useShiftActions } from '@/contexts/shifts/useShiftActions';
import { useServerNow } from '@/contexts/data/useServerNow';
import { formatDateTime24 } from '@/lib/time/time24';

import type { DashboardAlert } from './AlertStack';

/** Alerts about the user's shift and charts. Dismissed reminders return with the next visit if they still hold. */
export function useDashboardAlerts() {
  const newShift = useNewShift();
  const reminder = useConfirmReminder();
  const notes = useNotesReminder();
  const uncharted = useUnchartedPatients();
  const unsaved = useUnsavedCharts();
  const [dismissed, setDismissed] = useState<string[]>([]);
  // Runs each time the screen gains focus. With 'new-shift-7' and 'charts-need-notes-2' dismissed,
  // only the first stays dismissed. The empty dependency list matters: filter returns a new array
  // and so causes a render, and a callback made anew on that render would run the effect again
  // without end.
  useFocusEffect(useCallback(() => setDismissed((ids) => ids.filter((id) => id.startsWith(NEW_SHIFT))), []));

  // The order here is the order on the screen, with shift news first and the notes reminder last.
  const alerts = [newShift, reminder, ...uncharted, ...unsaved, notes].filter(
    (alert): alert is DashboardAlert => alert !== null && !dismissed.includes(alert.id),
  );
  return { alerts, dismiss: (id: string) => setDismissed((ids) => [...ids, id]) };
}

/**
 * Shared by the id of the alert and the filter on focus. Another alert whose id began this way
 * would stay dismissed across visits.
 */
const NEW_SHIFT = 'new-shift-';

/** Tells when another shift takes the place of the last one. */
function useNewShift(): DashboardAlert | null {
  const { navigate } = useNavigation();
  const { activeShift: shift, upcomingShifts } = useShift();
  const shiftId = shift?.shiftId ?? null;
  const known = upcomingShifts.map((other) => other.shiftId);
  // Holds the active shift and the upcoming ids as they were when the active shift last changed,
  // not at the last render. The first render records what is there, so mounting is never news.
  const [last, setLast] = useState({ shiftId, known, isNews: false });
  // Setting state while rendering makes React render again at once. By then the ids match, so this
  // branch isn't entered twice.
  if (shiftId !== last.shiftId) {
    // A shift that was on the list all along hasn't just been assigned.
    const isNews = last.shiftId !== null && (shift?.isActive || !last.known.includes(shiftId ?? ''));
    // Going from no shift to a first one isn't news, which also covers a shift that loads late.
    // Going from A to B is news if B is active already or wasn't on the recorded list.
    setLast({ shiftId, known, isNews });
  }
  // When the last shift ends with no successor, isNews can be true while there is no shift to tell
  // about.
  if (!shift || !last.isNews) return null;
  const { eventName, isActive } = shift;
  return {
    id: NEW_SHIFT + shiftId,
    type: 'info',
    title: isActive ? 'Shift Started' : 'New Shift Assigned',
    message: isActive ? `Your shift at ${eventName} is now active` : `You've been assigned to ${eventName}`,
    actionLabel: 'View Details',
    onAction: () => navigate('EventPage', { shiftId: shift.shiftId, shift }),
  };
}

function useConfirmReminder(): DashboardAlert | null {
  const { activeShift: shift } = useShift();
  const { confirm } = useShiftActions(shift, 'card');
  const now = useServerNow();
  // One server time decides both whether the reminder is due and what it says, so the two can't
  // disagree.
  if (!shift || !isConfirmAlertRequired(shift, now)) return null;
  return {
    id: `confirm-reminder-${shift.shiftId}`,
    type: 'warning',
    title: 'Shift Confirmation Required',
    message: getConfirmationAlertMessage(shift, now),
    actionLabel: 'Confirm Now',
    onAction: () => void confirm(),
  };
}

/** Names patients who were entered on this phone and may have no chart yet. */
function useUnchartedPatients(): DashboardAlert[] {
  const { navigate } = useNavigation();
  const [patients] = useFoundDrafts(findUncharted, []);
  return patients.map(({ key, who, mayBeThere, form }) => {
    const began =
      form.kind === 'call'
        ? `From call #${form.call.incident.incidentNum}`
        : `Started ${formatDateTime24(form.startedAt)}`;
    return {
      id: key,
      type: 'warning',
      title: who,
      message: `${mayBeThere ? 'The chart may have been created' : 'No chart yet'}. ${began}.`,
      actionLabel: 'Continue',
      // A draft from a call goes back through the start of a field chart. The other kinds reopen
      // their own form with the params kept in the draft.
      onAction() {
        if (form.kind === 'call') startFieldChart(form.call);
        else navigate(form.kind === 'intake' ? 'CreatePatientWizard' : 'FastTrackQuickEntry', form.params);
      },
    };
  });
}

/**
 * Unlike uncharted patients, these have a chart id already. Those with a call reopen as a field
 * chart, the others on the actions tab of the chart.
 */
function useUnsavedCharts(): DashboardAlert[] {
  const { navigate } = useNavigation();
  const openFieldChart = useOpenFieldChart();
  const [charts] = useFoundDrafts(findUnsavedCharts, []);
  return charts.map(({ key, who, call, chartId, known }) => ({
    id: key,
    type: 'warning',
    title: who,
    message: 'What you wrote may not be in the chart yet.',
    actionLabel: 'Continue',
    onAction() {
      if (call) openFieldChart(call, chartId, known);
      else navigate('ChartDetail', { chartId, initialTab: 'actions' });
    },
  }));
}

/** It stays after a check-out, until the notes are there or the patient has left. */
function useNotesReminder(): DashboardAlert | null {
  const { navigate } = useNavigation();
  const { user, userProfile } = useAuth();
  const { shiftAtWork: shift } = useShift();
  // Not a boolean: it holds the chat user id if the user may chart, and something falsy otherwise.
  // So it serves as both the condition and the argument of the read.
  const mayChart = userProfile?.charting && user?.chatUserId;
  const { data: treatments = [] } = useLoaded(mayChart ? treatmentsNeedingNotes(mayChart) : null);
  const [first, ...others] = treatments;
  if (!first) return null;
  const isOne = others.length === 0;
  return {
    // Another number of treatments is news, and shows even if the last alert was dismissed.
    id: `charts-need-notes-${treatments.length}`,
    type: 'warning',
    title: 'Chart Needs Notes',
    message: isOne
      ? 'You have a treatment that still needs notes.'
      : `${treatments.length} treatments are missing notes.`,
    actionLabel: isOne ? 'Add Notes' : 'Review Charts',
    onAction: () => {
      // Several treatments lead to the event of the shift at work. Without such a shift there is
      // no event to open, so the first treatment's chart opens instead.
      if (isOne || !shift) navigate('ChartDetail', { chartId: first.chartId });
      else navigate('EventPage', { shiftId: shift.shiftId, shift });
    },
  };
}
