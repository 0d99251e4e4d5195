import { getShiftById } from '@/api/shifts/queries';
import { fetchPendingRollover, type PendingRollover } from '@/api/shifts/rollovers';
import type { LegacyUserId } from '@/lib/ids';
import { watchAppReturn } from '@/services/appReturn';
import { followLive } from '@/services/data/live';
import { navigationRef } from '@/services/navigation';

import { isLayerOpen, watchLayers } from '../shell/openLayers';

/** What is opened from a sheet comes when that has gone. */
const CALM_MS = 1_000;

/**
 * Opens the question whether this provider is on site for the shift that has just begun for them: as soon as one arises, or
 * when no other work is open any more, such as a patient's chart. Whoever goes back from it is asked again when they
 * return to the app.
 */
export function watchRollovers(providerId: LegacyUserId, refreshShifts: () => Promise<void>): () => void {
  let held: PendingRollover | null = null;
  /** The one that was asked last, until they return to the app. */
  let askedId: string | null = null;
  let calm: ReturnType<typeof setTimeout> | undefined;
  let isOver = false;

  async function ask(): Promise<void> {
    const rollover = await fetchPendingRollover();
    const next = rollover && (await getShiftById(rollover.next_shift_id, providerId));
    held = null;
    // The question ends with its check-in.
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
    // Everybody is told of their own only.
    feeds: [{ table: 'shift_rollover_pending', event: 'INSERT' }],
    reload: ask,
  });
  function askHeld(): void {
    // A notification leads to it too.
    if (held && isOpen(held)) held = null;
    // It may have been answered meanwhile.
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

/** From the tabs upwards; none during the start. */
const openRoutes = () => (navigationRef.isReady() && navigationRef.getRootState()?.routes) || [];

/** Whoever is about to go home stands on the page of their shift. */
const CALM_ROUTES = ['Main', 'EventPage'];

const mayAsk = () => CALM_ROUTES.includes(openRoutes().at(-1)?.name ?? '') && !isLayerOpen();

/** The question, or the page that asks why not. */
const isOpen = ({ id }: PendingRollover) =>
  openRoutes().some(({ params }) => (params as { rolloverId?: string } | undefined)?.rolloverId === id);
