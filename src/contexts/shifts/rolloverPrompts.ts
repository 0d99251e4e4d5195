import { getShiftById } from '@/api/shifts/queries';
import { fetchPendingRollover, type PendingRollover } from '@/api/shifts/rollovers';
import type { LegacyUserId } from '@/lib/ids';
import { watchAppReturn } from '@/services/appReturn';
import { followLive } from '@/services/data/live';
import { navigationRef } from '@/services/navigation';

const PROMPT = 'ShiftRolloverConfirm';
/** Where somebody answers already. */
const ANSWERING: readonly string[] = [PROMPT, 'ShiftRolloverRejectReason'];

type Answered = { rolloverId: string };

interface Asking {
  refreshShifts: () => Promise<void>;
  /** Nobody is interrupted in a patient's chart. */
  mayAskOver: (routeName: string) => boolean;
}

/**
 * Opens the question whether this provider is on site for the shift that has just begun for them: as soon as one
 * arises, or when they have left the patient's chart that they are in. Whoever goes back from it is asked again when they
 * return to the app.
 */
export function watchRollovers(providerId: LegacyUserId, { refreshShifts, mayAskOver }: Asking): () => void {
  let held: PendingRollover | null = null;
  let isOffering = false;
  let isOver = false;

  async function offer(rollover: PendingRollover | null): Promise<void> {
    if (!rollover || isOffering) return;
    const { name = '', params } = currentRoute() ?? {};
    if (ANSWERING.includes(name)) {
      // One about the shift after that comes next.
      if ((params as Answered).rolloverId !== rollover.id) held = rollover;
      return;
    }
    isOffering = true;
    held = (await mustWait(rollover)) ? rollover : null;
    isOffering = false;
  }

  /** Asks if it can, and is true when it can't yet. */
  async function mustWait(rollover: PendingRollover): Promise<boolean> {
    const next = await getShiftById(rollover.next_shift_id, providerId).catch(() => undefined);
    if (next === undefined) return true;
    // The question ends with its check-in.
    if (isOver || !next?.clockInTime || next.clockOutTime) return false;
    if (!mayAsk()) return true;
    navigationRef.navigate(PROMPT, {
      rolloverId: rollover.id,
      prevShiftId: rollover.prev_shift_id,
      nextShiftId: rollover.next_shift_id,
      prevEnd: rollover.boundary_at,
      nextStart: rollover.boundary_at,
      venueName: next.venueName ?? next.eventName,
    });
    void refreshShifts();
    return false;
  }

  /** Not during the start, nor before the signed-in screens are there. */
  function mayAsk(): boolean {
    const route = currentRoute();
    if (!route || !mayAskOver(route.name)) return false;
    return navigationRef.getRootState()?.routeNames.includes(PROMPT) ?? false;
  }

  const offerHeld = () => {
    if (held && mayAsk()) void offer(held);
  };
  const follower = followLive({
    name: `shift-rollover-${providerId}`,
    // Everybody is told of their own only.
    feeds: [{ table: 'shift_rollover_pending', event: 'INSERT' }],
    reload: async () => offer(await fetchPendingRollover()),
  });
  follower.reload();
  const stops = [
    follower.stop,
    watchAppReturn(follower.reload),
    navigationRef.addListener('ready', offerHeld),
    navigationRef.addListener('state', offerHeld),
  ];
  return () => {
    isOver = true;
    stops.forEach((stop) => stop());
  };
}

const currentRoute = () => (navigationRef.isReady() ? navigationRef.getCurrentRoute() : undefined);
