import { getShiftById } from '../api/shifts/queries';
import { fetchPendingRollover, subscribeToRollovers, type PendingRollover } from '../api/shifts/rollovers';
import { watchAppReturn } from '../services/appReturn';
import { navigationRef } from '../services/navigation';

const PROMPT = 'ShiftRolloverConfirm';
/** Where somebody answers already. */
const ANSWERING: readonly string[] = [PROMPT, 'ShiftRolloverRejectReason'];

/** Nobody is interrupted in a patient's chart, nor in the editors and pads that it opens. */
const ROLLOVER_HOLD_ROUTES: readonly string[] = [
  'ChartDetail',
  'CreatePatientWizard',
  'NarrativeEditor',
  'TextEditor',
  'AddVital',
  'BPInput',
  'HRInput',
  'RespInput',
  'SpO2Input',
  'TempInput',
  'BGLInput',
  'AddTreatment',
  'EditDemographics',
  'CardiacArrestWizard',
  'CodeFreezeWizard',
  'CodePurpleWizard',
  'GuardianAuth',
  'GuardianInfo',
  'GuardianManualComplete',
  'SignatureCapture',
  'SignatureScreen',
  'TransferRequest',
  'FieldChart',
] satisfies (keyof ReactNavigation.RootParamList)[];

const MINUTE_MS = 60_000;

/**
 * Opens the question whether this provider is on site for the shift that has just begun for them: as soon as one
 * arises, or when they have left the patient's chart that they are in.
 */
export function watchRollovers(providerId: string, refreshShifts: () => Promise<void>): () => void {
  let held: PendingRollover | null = null;
  let isOffering = false;
  let isOver = false;

  async function offer(rollover: PendingRollover | null): Promise<void> {
    if (!rollover || isOffering || ANSWERING.includes(currentRoute() ?? '')) return;
    isOffering = true;
    held = (await mustWait(rollover)) ? rollover : null;
    isOffering = false;
  }

  /** Asks if it can, and is true when it can't yet. */
  async function mustWait(rollover: PendingRollover): Promise<boolean> {
    const next = await getShiftById(rollover.next_shift_id, providerId).catch(() => undefined);
    if (next === undefined) return true;
    if (isOver || !next || Date.parse(next.endDate) <= Date.now() + MINUTE_MS) return false;
    if (!mayAsk()) return true;
    navigationRef.navigate(PROMPT, {
      rolloverId: rollover.id,
      prevShiftId: rollover.prev_shift_id,
      nextShiftId: rollover.next_shift_id,
      prevEnd: rollover.boundary_at,
      nextStart: next.startDate || rollover.boundary_at,
      venueName: next.venueName ?? next.eventName,
    });
    void refreshShifts();
    return false;
  }

  const look = () => void fetchPendingRollover().then(offer);
  const offerHeld = () => {
    if (held && mayAsk()) void offer(held);
  };

  look();
  const stops = [
    watchAppReturn(look),
    subscribeToRollovers((rollover) => void offer(rollover)),
    navigationRef.addListener('ready', offerHeld),
    navigationRef.addListener('state', offerHeld),
  ];
  return () => {
    isOver = true;
    stops.forEach((stop) => stop());
  };
}

function currentRoute(): string | undefined {
  return navigationRef.isReady() ? navigationRef.getCurrentRoute()?.name : undefined;
}

/** Not during the start, nor before the signed-in screens are there. */
function mayAsk(): boolean {
  const route = currentRoute();
  if (!route || ROLLOVER_HOLD_ROUTES.includes(route)) return false;
  return navigationRef.getRootState()?.routeNames.includes(PROMPT) ?? false;
}
