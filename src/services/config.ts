import { LOCAL_BACKEND_URL, LOCAL_PUBLIC_KEY } from '@sentrova/api';
import Constants from 'expo-constants';

/** The hosted back end, or the local one if none is set. */
export const SUPABASE_URL = toAddress(process.env.EXPO_PUBLIC_SUPABASE_URL || localBackendUrl());
export const SUPABASE_ANON_KEY = process.env.EXPO_PUBLIC_SUPABASE_ANON_KEY || LOCAL_PUBLIC_KEY;

/** The platform that the app reports to the back end, also from iPhones and browsers. */
export const CLIENT_PLATFORM = 'android';

/** The legacy back end. Without any setting, the app finds it at the local back end, too. */
const legacyAddress = (setting: string | undefined, path: string) =>
  toAddress(setting || (process.env.EXPO_PUBLIC_SUPABASE_URL ? '' : SUPABASE_URL + path));
export const BUBBLE_API_BASE_URL = legacyAddress(process.env.EXPO_PUBLIC_BUBBLE_API_BASE_URL, '/api/1.1/obj');
export const BUBBLE_WF_BASE_URL = legacyAddress(process.env.EXPO_PUBLIC_BUBBLE_WF_BASE_URL, '/api/1.1/wf');
/** Without it, only the hosted back end is asked. */
export const HAS_LEGACY_SERVICE = BUBBLE_WF_BASE_URL !== '';
export const BUBBLE_API_TOKEN = '';

/** The firm's own server, with its functions and its pages for people outside. The local back end has these itself. */
export const SERVER_URL = toAddress(process.env.EXPO_PUBLIC_SERVER_URL || SUPABASE_URL);

/** The number from which the firm texts its people. */
export const TEXTING_NUMBER = process.env.EXPO_PUBLIC_TEXTING_NUMBER || '+12125550100';

/** The city where uniform orders are handed over in person. Stored orders name it in the same words. */
export const DROP_OFF_CITY = process.env.EXPO_PUBLIC_DROP_OFF_CITY || 'NYC';

export const API_CONFIG = {
  SUPABASE_URL,
  SUPABASE_ANON_KEY,
  BUBBLE_API_BASE_URL,
  BUBBLE_WF_BASE_URL,
  BUBBLE_API_TOKEN,
} as const;

export function isConfigured(): boolean {
  return SUPABASE_URL !== '';
}

/** The place to refuse a sign-in in a build that lacks something for it. Nothing is checked yet. */
export function assertConfigured(): void {}

/** An address that begins with "/" lies on the server that served the page. */
function toAddress(setting: string): string {
  const address = setting.startsWith('/') ? location.origin + setting : setting;
  return address.replace(/\/+$/, '');
}

/** On a phone, 127.0.0.1 is the phone itself. The local back end runs on the computer from which the app's code came. */
function localBackendUrl(): string {
  const developmentHost = Constants.expoConfig?.hostUri?.split(':')[0];
  return developmentHost ? LOCAL_BACKEND_URL.replace('127.0.0.1', developmentHost) : LOCAL_BACKEND_URL;
}
