import { nativeApplicationVersion } from 'expo-application';

import { CLIENT_PLATFORM } from '../config';
import { drainSessions } from '../location/gpsSessions';
import { getDataClient, hasDataToken } from '../supabaseData';

import { resetMeter, snapshotMeter, type Usage } from './usageMeter';

/** Says what the app has transferred, and how long it has followed the phone, since the last report. */
export async function flushUsage(): Promise<void> {
  if (!hasDataToken()) return;
  const { rest, storage, functions, realtime, other } = snapshotMeter();
  const classes = [rest, storage, functions, realtime, other];
  const gpsSessions = drainSessions();
  if (gpsSessions.length === 0 && classes.every(({ resBytes }) => resBytes === 0)) return;
  try {
    const { error } = await getDataClient().rpc('record_client_usage', {
      p_rest_bytes: bothWays(rest),
      p_storage_bytes: bothWays(storage),
      p_functions_bytes: bothWays(functions),
      p_other_bytes: other.resBytes + realtime.resBytes,
      p_request_count: classes.reduce((sum, { count }) => sum + count, 0),
      p_gps_sessions: gpsSessions.map((session) => ({ ...session })),
      // The generated types leave out that it may be null.
      p_app_version: (nativeApplicationVersion ?? null) as string,
      p_platform: CLIENT_PLATFORM,
    });
    if (!error) resetMeter();
  } catch {
    // What was transferred goes into the next report.
  }
}

function bothWays({ reqBytes, resBytes }: Usage): number {
  return reqBytes + resBytes;
}
