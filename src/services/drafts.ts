import AsyncStorage from '@react-native-async-storage/async-storage';

const PREFIX = 'sentrova_draft_';

/** Long texts that somebody is writing. The key says to what one belongs. */
export const drafts = {
  read: (key: string): Promise<string | null> => AsyncStorage.getItem(PREFIX + key).catch(() => null),
  keep: (key: string, text: string): Promise<void> =>
    AsyncStorage.setItem(PREFIX + key, text).catch(() => {}),
  drop: (key: string): Promise<void> => AsyncStorage.removeItem(PREFIX + key).catch(() => {}),
};

/** The next person on this phone sees none. */
export async function forgetDrafts(): Promise<void> {
  const keys = await AsyncStorage.getAllKeys();
  await AsyncStorage.multiRemove(keys.filter((key) => key.startsWith(PREFIX)));
}
