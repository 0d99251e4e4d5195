import type { Database } from '@sentrova/api';
import { nativeApplicationVersion, nativeBuildVersion } from 'expo-application';
import { brand, modelName, osName, osVersion } from 'expo-device';

import type { AccountId } from '@/lib/ids';
import { randomUuid } from '@/lib/randomUuid';

import { runningUpdate } from '../device/appUpdates';
import { CLIENT_PLATFORM } from '../config';
import { secureStore } from '../device/secureStore';
import { getOwnClient } from '../supabaseData';

const INSTALL_ID_KEY = 'sentrova.installId';
const FRESH_FOR_MS = 300_000;

let installId: Promise<string> | null = null;
let lastReport: { userId: AccountId; at: number } | null = null;

/** Names this installation of the app, in a browser this tab. */
export function getInstallId(): Promise<string> {
  installId ??= findInstallId();
  return installId;
}

async function findInstallId(): Promise<string> {
  const stored = await secureStore.get(INSTALL_ID_KEY).catch(() => null);
  if (stored) return stored;
  const made = randomUuid();
  await secureStore.set(INSTALL_ID_KEY, made).catch(() => {});
  return made;
}

/** Reports the device and the app's version. Without `force` it doesn't repeat a report of the last few minutes. */
export async function recordClientInfo(userId: AccountId, { force = false } = {}): Promise<void> {
  const at = Date.now();
  if (!force && lastReport?.userId === userId && at - lastReport.at < FRESH_FOR_MS) return;
  try {
    const { error } = await getOwnClient().rpc('record_my_client_info', await collectClientInfo());
    if (!error) lastReport = { userId, at };
  } catch {
    // The next call tries again.
  }
}

type ClientInfo = Database['public']['Functions']['record_my_client_info']['Args'];

async function collectClientInfo(): Promise<ClientInfo> {
  const info = {
    p_install_id: await getInstallId(),
    p_platform: CLIENT_PLATFORM,
    p_device_brand: brand,
    p_device_model: modelName,
    p_os_name: osName,
    p_os_version: osVersion,
    p_app_version: nativeApplicationVersion,
    p_native_build_version: nativeBuildVersion,
    p_runtime_version: runningUpdate.runtimeVersion,
    p_update_channel: runningUpdate.channel,
    p_update_id: runningUpdate.id,
    p_update_created_at: runningUpdate.createdAt?.toISOString() ?? null,
    p_is_embedded_launch: runningUpdate.isEmbedded,
  };
  // The procedure is found by the names of all its arguments, so what isn't known is sent as null.
  return Object.fromEntries(Object.entries(info).map(([name, value]) => [name, value ?? null])) as ClientInfo;
}
