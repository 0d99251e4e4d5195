import AsyncStorage from '@react-native-async-storage/async-storage';

import { keptFiles } from './device/keptFiles';

const PREFIX = 'sentrova_draft_';

/** Long texts that somebody is writing. The key says to what one belongs. */
export const drafts = {
  read: (key: string): Promise<string | null> => AsyncStorage.getItem(PREFIX + key).catch(() => null),
  keep: (key: string, text: string): Promise<void> =>
    AsyncStorage.setItem(PREFIX + key, text).catch(() => {}),
  drop: (key: string): Promise<void> => AsyncStorage.removeItem(PREFIX + key).catch(() => {}),
};

/** Photos and films that were picked for what is being written. */
export const draftFiles = keptFiles('drafts');

/** The next person on this phone sees none. */
export async function forgetDrafts(): Promise<void> {
  await draftFiles.forgetAll().catch(() => {});
  const keys = await AsyncStorage.getAllKeys();
  await AsyncStorage.multiRemove(keys.filter((key) => key.startsWith(PREFIX)));
}
