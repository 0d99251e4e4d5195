import { nativeApplicationVersion } from 'expo-application';

import { CLIENT_PLATFORM } from '../config';
import { drainSessions, type GpsSession } from '../location/gpsSessions';
import { getOwnClient, hasDataToken } from '../supabaseData';

import { resetMeter, snapshotMeter, type Usage } from './usageMeter';

/** The tracking sessions of reports that failed. They go out with the next report. */
let untold: GpsSession[] = [];

/** Reports how much the app has transferred and how long it has followed the phone's position since the last report. */
export async function flushUsage(): Promise<void> {
  if (!hasDataToken()) return;
  const { rest, storage, functions, realtime, other } = snapshotMeter();
  const classes = [rest, storage, functions, realtime, other];
  const gpsSessions = [...untold, ...drainSessions()];
  untold = [];
  if (gpsSessions.length === 0 && classes.every(({ resBytes }) => resBytes === 0)) return;
  try {
    const { error } = await getOwnClient().rpc('record_client_usage', {
      p_rest_bytes: bothWays(rest),
      p_storage_bytes: bothWays(storage),
      p_functions_bytes: bothWays(functions),
      p_other_bytes: other.resBytes + realtime.resBytes,
      p_request_count: classes.reduce((sum, { count }) => sum + count, 0),
      p_gps_sessions: gpsSessions.map((session) => ({ ...session })),
      // The generated types don't say that this may be null.
      p_app_version: (nativeApplicationVersion ?? null) as string,
      p_platform: CLIENT_PLATFORM,
    });
    if (error) throw error;
    resetMeter();
  } catch {
    // A session that still goes on is reported again anyway.
    untold.push(...gpsSessions.filter(({ endedAt }) => endedAt !== null));
  }
}

/** Clears the figures at a sign-out, so that they aren't reported in the next user's name. */
export async function forgetUsage(): Promise<void> {
  drainSessions();
  untold = [];
  resetMeter();
}

function bothWays({ reqBytes, resBytes }: Usage): number {
  return reqBytes + resBytes;
}
