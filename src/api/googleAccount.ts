import type { LegacyUserId } from '@/lib/ids';
import { BUBBLE_WF_BASE_URL } from '@/services/config';
import { sendAgainIfLost } from '@/services/unsent/lostAnswer';
import { getDataClient } from '@/services/supabaseData';

/** On phones, leads from Google's sign-in page back to the app, also after a refusal. Browsers don't use it. */
export const GOOGLE_RETURN_ADDRESS = 'sentrova://oauth-callback';

/** The page that links a Google account. A ticket that works once proves who opens it: the user's id is no secret. */
export async function googleLinkAddress(userId: LegacyUserId): Promise<string> {
  const { data } = await sendAgainIfLost(() => getDataClient().rpc('begin_google_link').throwOnError());
  return `${BUBBLE_WF_BASE_URL}/google_oauth_init?${new URLSearchParams({ user_id: userId, ticket: data })}`;
}

export async function endGoogleLink(): Promise<void> {
  await sendAgainIfLost(() => getDataClient().rpc('end_google_link').throwOnError());
}
