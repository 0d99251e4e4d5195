import AsyncStorage from '@react-native-async-storage/async-storage';

import type { AccountId } from '@/lib/ids';
import { forgetReads } from '@/services/data/reads';
import { leavePlaces } from '@/services/device/draftPlaces';
import { writeAs } from '@/services/unsent/drafts';
import { forgetLocation } from '@/services/location/forgetLocation';
import { forgetSignedLinks } from '@/services/pictures/signedLinks';
import { forgetUsage } from '@/services/reports/usageReport';

import { clearChatCache } from '../chat/store/storage';
import { clearUserInfoCache } from '../chat/userInfoCache';
import { clearStatesCache } from '../usStates';

/**
 * What features keep on the phone for the user who is signed in. A feature with such a store adds how to clear it, by
 * an `import()` where loading the feature costs something.
 */
const FEATURE_STORES: (() => Promise<void>)[] = [
  clearStatesCache,
  clearUserInfoCache,
  clearChatCache,
  forgetLocation,
  forgetReads,
  leavePlaces,
  forgetSignedLinks,
  forgetUsage,
];

const OWNER_KEY = 'sentrova_kept_for';

/** Call it before anything is read for them. Whoever was here before may never have signed out. */
export async function keepWorkFor(account: AccountId): Promise<void> {
  writeAs(account);
  const owner = await AsyncStorage.getItem(OWNER_KEY).catch(() => null);
  if (owner === account) return;
  if (owner) await forgetWork();
  await AsyncStorage.setItem(OWNER_KEY, account).catch(() => {});
}

/** All but what they were writing, which waits until they are back. */
export async function forgetWork(): Promise<void> {
  await Promise.allSettled(FEATURE_STORES.map((clear) => clear()));
  await AsyncStorage.removeItem(OWNER_KEY).catch(() => {});
}
