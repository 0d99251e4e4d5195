import type { ActiveIncident } from '@/api/dispatch/activeIncident';
import { myOpenCharts } from '@/api/charts/openCharts';
import { findUncharted, findUnsavedCharts } from '@/api/charts/uncharted';
import { needsWrapUp, type Shift } from '@/api/shifts/shift';
import { fetchOwnEquipment } from '@/api/turnout/turnouts';
import { countOf } from '@/lib/text/countOf';
import { withTimeLimit } from '@/lib/time/timeLimit';
import { ask } from '@/services/ask';
import { sendAgainIfLost } from '@/services/unsent/lostAnswer';
import { endsWithSession } from '@/services/waitingQuestions';

import { useReadCall } from '../crew/ActiveAssignmentProvider';
import { useShift } from './ShiftProvider';

interface Leaving {
  /**
   * The hours that end, if the provider enters when they finished. They may belong to another shift than the running one.
   */
  timesheetId?: string;
  /** In how many open charts of the event the provider was last known to be on the care team. */
  openCharts?: number;
  /** The check-in is being undone as if it had never been, so the provider leaves no charts. */
  isUndone?: boolean;
  /**
   * Whether the provider has gone to another screen. If they have before the first question, they aren't called back for it.
   */
  hasLeft?: () => boolean;
}

/**
 * Asks a provider who ends their running shift about what they leave behind, such as a call or open charts. A check-out may
 * ask this at its first step already, since a "yes" counts for a while.
 */
export function useMayLeave(): (leaving?: Leaving) => Promise<boolean> {
  const { shiftAtWork: shift, isLoadingShift, couldNotLoadShifts, oldSince } = useShift();
  const isUnknown = !shift && (isLoadingShift || couldNotLoadShifts || oldSince);
  const readCall = useReadCall();

  return async function mayLeave(leaving = {}): Promise<boolean> {
    const { timesheetId, openCharts = 0, isUndone = false, hasLeft = () => false } = leaving;
    const answeredBefore = answered;
    const yes = isUndone ? 'Undo anyway' : 'Check out anyway';
    if (isUnknown) {
      return (await askOnce(`unknown ${yes}`, () => mayLeaveCall(yes))) && (isUndone || mayLeavePatients());
    }
    if (!shift || (timesheetId && shift.timesheetId && timesheetId !== shift.timesheetId)) return true;
    const { shiftId, providerId, eventId } = shift;
    const event = !isUndone && providerId && eventId;
    // Calls, charts and equipment are read from the server, since dispatch, colleagues and other devices may have changed
    // them just now.
    const [call, charts, items] = await Promise.all([
      readCall ? readCall() : null,
      event ? soon(myOpenCharts(providerId, event).load).catch(() => openCharts) : 0,
      event ? soon(() => fetchOwnEquipment(event)).catch(() => null) : null,
    ]);
    if (hasLeft()) return false;
    if (call !== null) {
      const question = () => (call ? leavesCall(call, yes) : mayLeaveCall(yes));
      if (!(await askOnce(`${shiftId} ${call?.id} ${yes}`, question))) return false;
    }
    if (charts > 0 && !(await askOnce(`${shiftId} ${charts} charts`, () => leavesCharts(charts, shift))))
      return false;
    if (!isUndone && !(await mayLeavePatients())) return false;
    if (items && !(await askOnce(`${shiftId} ${items}`, () => leavesWith(items)))) return false;
    // The unit may have been sent to a call while the provider read a question. As they have answered it, they haven't left.
    return answered === answeredBefore || mayLeave({ ...leaving, hasLeft: undefined });
  };
}

/** Gives up after a while: a bad signal must keep nobody at work. */
const soon = <Answer>(read: () => Promise<Answer>) =>
  withTimeLimit(sendAgainIfLost(read), 3_000, 'what stays behind');

/** How long a "yes" counts. A provider who stays after all is asked again later. */
const WAY_OUT_MS = 5 * 60_000;
const agreedAt = new Map<string, number>();
let answered = 0;
endsWithSession(() => agreedAt.clear());

async function askOnce(subject: string, question: () => Promise<boolean>): Promise<boolean> {
  if (Date.now() - (agreedAt.get(subject) ?? 0) < WAY_OUT_MS) return true;
  const isAgreed = await question();
  answered++;
  if (isAgreed) agreedAt.set(subject, Date.now());
  return isAgreed;
}

const leavesCall = ({ incidentNum, callType }: ActiveIncident, yes: string) =>
  leaves(
    'Your unit is on a call',
    `${[`#${incidentNum}`, callType].filter(Boolean).join(' ')} isn't finished. Tell dispatch before you leave, so that the patient isn't left alone.`,
    yes,
  );

const mayLeaveCall = (yes: string) =>
  leaves(
    'Is your unit on a call?',
    "This phone couldn't find out. If it is, tell dispatch before you leave, so that the patient isn't left alone.",
    yes,
  );

function leavesCharts(count: number, shift: Shift): Promise<boolean> {
  const [charts, them] = count === 1 ? ['chart', 'it'] : ['charts', 'them'];
  return leaves(
    'You have open charts',
    `You're still on the care team for ${count} open ${charts}. ${
      needsWrapUp(shift)
        ? 'This shift needs a wrap-up: all charts of the event must be discharged first.'
        : `Checking out won't close ${them} — you can finish the documentation afterward.`
    }`,
  );
}

/** Asks about patients and charts of which only this phone knows, so it needs no network. */
async function mayLeavePatients(): Promise<boolean> {
  const [patients, charts] = await Promise.all([findUncharted(), findUnsavedCharts()]);
  const uncharted = `${countOf(patients.length, 'patient')} without a chart`;
  const unsaved = `${countOf(charts.length, 'chart')} not updated`;
  return (
    (await mayLeaveKept(patients, uncharted, 'Create the chart before you go.')) &&
    mayLeaveKept(charts, unsaved, 'Update the chart before you go.')
  );
}

async function mayLeaveKept(kept: { key: string; who: string }[], title: string, wayOut: string) {
  const names = kept.map(({ who }) => who).join('\n');
  const question = () => leaves(title, `${names}\n\nWhat you entered is only on this phone. ${wayOut}`);
  return kept.length === 0 || askOnce(`${kept.map(({ key }) => key)}`, question);
}

const leavesWith = (items: string) =>
  leaves('You still have equipment', `${items}.\n\nGive it back to your supervisor before you go home.`);

const leaves = (title: string, message: string, yes = 'Check out anyway') =>
  ask(title, message, { yes, no: 'Keep working', isDestructive: true });
