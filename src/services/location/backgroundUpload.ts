import { messageOf } from '@/lib/text/errorText';

import { storeJson } from '../storedJson';
import { currentSession } from '../signIn/ownSession';

import { CrewTrack } from './CrewTrack';
import { OFF_DUTY } from './crewUnit';
import type { PositionFix } from './fixHandler';
import { findHindrance } from './positionUpdates';
import { stopFollowing } from './stopFollowing';
import { readTrackingContext } from './trackingContext';

/** Stores how the last upload ended, so that developers can see on a phone why dispatch no longer gets its position. */
const STATUS_KEY = '@sentrova/bg_tracking_last_upload_status';

type Outcome = 'uploaded' | 'failed' | 'skipped_no_context' | 'skipped_no_token' | 'skipped_off_duty';

/** Kept for as long as the process lasts that the system has woken. */
let track: CrewTrack | null = null;

/** Uploads a position when the system has woken the app only for that. Never throws. */
export async function bgDirectUpload(fix: PositionFix): Promise<void> {
  try {
    await upload(fix);
  } catch (error) {
    await recordFailure(messageOf(error));
  }
}

async function upload(fix: PositionFix): Promise<void> {
  const context = await readTrackingContext();
  if (!context) return giveUp('skipped_no_context', 'no_persisted_context');
  // When the user stops allowing the exact position, the system ends the app, and the phone goes on to report approximate
  // positions.
  if ((await findHindrance()) === 'approximate') throw new Error('The position is only approximate');
  if (!(await currentSession())) return giveUp('skipped_no_token', 'no_supabase_token');

  if (track?.userId !== context.userId || track.shiftId !== context.shiftId) track = new CrewTrack(context);
  track.add(fix);
  let result = await track.upload();
  // Positions may have come during the upload. If the phone lies still from now on, nothing else would wake the app to send
  // them.
  while (result.outcome === 'uploaded' && track.waiting > 0) result = await track.upload();

  const { outcome, reason } = result;
  if (outcome === OFF_DUTY) await giveUp('skipped_off_duty', 'shift_over');
  else if (reason) await recordFailure(reason);
  else await recordBgUploadOutcome('uploaded');
}

/** Stops the phone's position updates. Positions that nobody gets only cost battery. */
async function giveUp(outcome: Outcome, reason: string): Promise<void> {
  await stopFollowing();
  await recordBgUploadOutcome(outcome, reason);
}

async function recordFailure(reason: string): Promise<void> {
  console.warn('[LocationService] BG direct upload failed', reason);
  await recordBgUploadOutcome('failed', reason);
}

async function recordBgUploadOutcome(outcome: Outcome, reason: string | null = null): Promise<void> {
  await storeJson(STATUS_KEY, { outcome, reason, at: new Date().toISOString() });
}
