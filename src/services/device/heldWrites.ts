import AsyncStorage from '@react-native-async-storage/async-storage';

/**
 * Holds back all new writes to the phone's storage until the returned function is called, and waits for the running ones. If
 * the app restarts during a write, the storage deletes all that it holds (async-storage 800).
 */
export async function holdWrites(): Promise<() => void> {
  let release = () => {};
  const released = new Promise<void>((resolve) => (release = resolve));
  const { setItem, multiSet, removeItem, multiRemove } = AsyncStorage;
  Object.assign(AsyncStorage, {
    setItem: (...entry: Parameters<typeof setItem>) => released.then(() => setItem(...entry)),
    multiSet: (...entries: Parameters<typeof multiSet>) => released.then(() => multiSet(...entries)),
    removeItem: (...key: Parameters<typeof removeItem>) => released.then(() => removeItem(...key)),
    multiRemove: (...keys: Parameters<typeof multiRemove>) => released.then(() => multiRemove(...keys)),
  });
  // The storage works in turn: once it has answered a read, all earlier writes have ended.
  await AsyncStorage.getItem('none').catch(() => {});
  return () => {
    Object.assign(AsyncStorage, { setItem, multiSet, removeItem, multiRemove });
    release();
  };
}
