import { getShiftById } from '@/api/shifts/queries';
import { fetchPendingRollover, type PendingRollover } from '@/api/shifts/rollovers';
import type { LegacyUserId } from '@/lib/ids';
import { watchAppReturn } from '@/services/appReturn';
import { followLive } from '@/services/data/live';
import { navigationRef } from '@/services/navigation';

import { isLayerOpen, watchLayers } from '../shell/openLayers';

/** How long to wait after a sheet has closed, since it may open a form. */
const CALM_MS = 1_000;

/**
 * When the server has taken a provider from one shift into the next, asks whether they are on site for it. The question
 * opens at once or, if other work is open, such as a patient's chart, after that. A provider who goes back without an answer
 * is asked again when they return to the app.
 */
export function watchRollovers(providerId: LegacyUserId, refreshShifts: () => Promise<void>): () => void {
  let held: PendingRollover | null = null;
  /** The rollover that the provider was last asked about, until they return to the app. */
  let askedId: string | null = null;
  let calm: ReturnType<typeof setTimeout> | undefined;
  let isOver = false;

  async function ask(): Promise<void> {
    const rollover = await fetchPendingRollover();
    const next = rollover && (await getShiftById(rollover.next_shift_id, providerId));
    held = null;
    // There is nothing to ask once the check-in was undone or the shift has ended.
    if (isOver || !rollover || !next?.clockInTime || next.clockOutTime) return;
    if (rollover.id === askedId || isOpen(rollover)) return;
    if (!mayAsk()) {
      held = rollover;
      return;
    }
    askedId = rollover.id;
    navigationRef.navigate('ShiftRolloverConfirm', {
      rolloverId: rollover.id,
      prevShiftId: rollover.prev_shift_id,
      nextShiftId: rollover.next_shift_id,
      prevEnd: rollover.boundary_at,
      nextStart: rollover.boundary_at,
      venueName: next.venueName ?? next.eventName,
    });
    void refreshShifts();
  }

  const follower = followLive({
    name: `shift-rollover-${providerId}`,
    // No filter: the server reports to each provider only their own rollovers.
    feeds: [{ table: 'shift_rollover_pending', event: 'INSERT' }],
    reload: ask,
  });
  function askHeld(): void {
    // A notification may have opened the question already.
    if (held && isOpen(held)) held = null;
    // The question may have been answered meanwhile, so it is read again first.
    if (held && mayAsk()) follower.reload();
  }
  function askOnceCalm(): void {
    clearTimeout(calm);
    calm = setTimeout(askHeld, CALM_MS);
  }
  follower.reload();
  const stops = [
    follower.stop,
    watchAppReturn(() => {
      askedId = null;
      follower.reload();
    }),
    watchLayers(askOnceCalm),
    navigationRef.addListener('ready', askOnceCalm),
    navigationRef.addListener('state', askOnceCalm),
  ];
  return () => {
    isOver = true;
    clearTimeout(calm);
    stops.forEach((stop) => stop());
  };
}

/** The open screens, beginning with the tabs. None while the app starts. */
const openRoutes = () => (navigationRef.isReady() && navigationRef.getRootState()?.routes) || [];

/** The screens over which the question may open. A provider who is about to go home is on their shift's page. */
const CALM_ROUTES = ['Main', 'EventPage'];

const mayAsk = () => CALM_ROUTES.includes(openRoutes().at(-1)?.name ?? '') && !isLayerOpen();

/** Whether the question is open, or the page that follows a "no". */
const isOpen = ({ id }: PendingRollover) =>
  openRoutes().some(({ params }) => (params as { rolloverId?: string } | undefined)?.rolloverId === id);
