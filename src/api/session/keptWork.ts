import AsyncStorage from '@react-native-async-storage/async-storage';

import type { AccountId } from '@/lib/ids';
import { forgetReads } from '@/services/data/reads';
import { leavePlaces } from '@/services/device/draftPlaces';
import { tellIfFull } from '@/services/phoneStore';
import { writeAs } from '@/services/unsent/drafts';
import { forgetLocation } from '@/services/location/forgetLocation';
import { forgetSignedLinks } from '@/services/pictures/signedLinks';
import { forgetUsage } from '@/services/reports/usageReport';

import { clearChatCache } from '../chat/store/storage';
import { clearUserInfoCache } from '../chat/userInfoCache';
import { clearStatesCache } from '../usStates';

/**
 * The functions that clear what features keep on the phone for the signed-in user. A feature with such a store adds its own,
 * by an `import()` where loading the feature costs something.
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

/** Call this before anything is read for the account. Clears what is left of a last user who never signed out. */
export async function keepWorkFor(account: AccountId): Promise<void> {
  writeAs(account);
  tellIfFull();
  const owner = await AsyncStorage.getItem(OWNER_KEY).catch(() => null);
  if (owner === account) return;
  if (owner) await forgetWork();
  await AsyncStorage.setItem(OWNER_KEY, account).catch(() => {});
}

/** Clears all that is kept for the user, except what they were writing: that waits until they are back. */
export async function forgetWork(): Promise<void> {
  await Promise.allSettled(FEATURE_STORES.map((clear) => clear()));
  await AsyncStorage.removeItem(OWNER_KEY).catch(() => {});
}
