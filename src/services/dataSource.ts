import AsyncStorage from '@react-native-async-storage/async-storage';

export type DataSource = 'supabase' | 'bubble';

const STORAGE_KEY = 'sentrova_data_source';

let dataSource: DataSource = 'supabase';
let loaded = false;

export function getDataSource(): DataSource {
  return dataSource;
}

export function isSupabaseActive(): boolean {
  return dataSource === 'supabase';
}

export function isBubbleActive(): boolean {
  return dataSource === 'bubble';
}

export async function setDataSource(value: DataSource): Promise<void> {
  dataSource = value;
  await AsyncStorage.setItem(STORAGE_KEY, value).catch(() => {});
}

/** Reads the stored choice, once each time the app runs. */
export async function initDataSource(): Promise<void> {
  if (loaded) return;
  const stored = await AsyncStorage.getItem(STORAGE_KEY).catch(() => null);
  if (stored === 'supabase' || stored === 'bubble') dataSource = stored;
  loaded = true;
}
