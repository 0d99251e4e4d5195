import type { AccountId, LegacyUserId } from '../lib/ids';
import { pictureAddress } from '../lib/pictureAddress';
import { BUBBLE_WF_BASE_URL, HAS_LEGACY_SERVICE } from '../services/config';
import { getDataClient } from '../services/supabaseData';
import { legacyFetch } from '../services/signIn/legacyAccess';

import { syncConnectionToSupabase } from './chat/connections';

const REQUEST_LIMIT_MS = 30_000;

/** The person whose card was scanned. */
export interface ScannedPerson {
  userId: LegacyUserId;
  /** Null for whoever has never signed in. */
  accountId: AccountId | null;
  firstName: string;
  lastName: string;
  fullName: string;
  photo?: string;
  role?: string;
  division?: string;
  /** Works for the firm, and hasn't left. */
  isActiveStaff: boolean;
}

/** Fails for a card that names nobody. */
export async function fetchScannedPerson(userId: LegacyUserId): Promise<ScannedPerson> {
  const { data } = await getDataClient()
    .from('users')
    .select(
      'auth_user_id, first_name, last_name, full_name, avatar_url, role, primary_role, home_division, user_level, disabled',
    )
    .eq('bubble_user_id', userId)
    .single()
    .throwOnError();
  const firstName = data.first_name ?? '';
  const lastName = data.last_name ?? '';
  return {
    userId,
    accountId: data.auth_user_id,
    firstName,
    lastName,
    fullName: data.full_name ?? `${firstName} ${lastName}`.trim(),
    photo: pictureAddress(data.avatar_url),
    role: data.primary_role || data.role || undefined,
    division: data.home_division || undefined,
    isActiveStaff: (data.user_level ?? 0) > 1 && !data.disabled,
  };
}

/** Why a connection request failed, in the server's words if it gave any. */
class RequestRefusal extends Error {
  readonly title = 'Request Failed';
}

/**
 * Asks a colleague to connect, so that the two can write to each other, or accepts their request. An expired token signs
 * nobody out here. Without the legacy back end, whoever scans a card is connected at once.
 */
export async function sendConnectionRequest(
  token: string,
  from: LegacyUserId,
  { userId: to, accountId }: Pick<ScannedPerson, 'userId' | 'accountId'>,
): Promise<{ isAccepted: boolean }> {
  if (!HAS_LEGACY_SERVICE) {
    if (!accountId) throw new RequestRefusal('They have to sign in to the app first.');
    await syncConnectionToSupabase(accountId, 'qr_scan');
    return { isAccepted: true };
  }
  const request = {
    method: 'POST',
    body: JSON.stringify({ from_user: from, to_user: to }),
    signal: AbortSignal.timeout(REQUEST_LIMIT_MS),
  };
  const answer = await legacyFetch(`${BUBBLE_WF_BASE_URL}/send_connection_request`, request, token);
  const { response, message } = (await answer.json().catch(() => ({}))) as {
    response?: { is_accepted?: boolean };
    message?: string;
  };
  if (answer.ok) return { isAccepted: response?.is_accepted === true };
  throw new RequestRefusal(message || 'Failed to send request');
}
