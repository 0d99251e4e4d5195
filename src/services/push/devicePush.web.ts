import { LOCAL_PUBLIC_KEY } from '@sentrova/api';
import { RealtimeClient } from '@supabase/supabase-js';

import { payloadOf, type PushMessage } from '@/lib/notifications/notificationPayload';

import { SUPABASE_ANON_KEY, SUPABASE_URL } from '../config';

import type { Subscription } from './devicePush';
import { presentationOf } from './foregroundPresentation';
import { bannersToDraw, makeEvent } from './pushEvents';

const TOKEN_KEY = 'sentrova_tab_push_token';

const received = makeEvent<PushMessage>();
const tapped = makeEvent<PushMessage>();
let connection: RealtimeClient | null = null;
let bannerWorker: ServiceWorker | null = null;

/** This tab's address for pushes. Only the local back end sends any to a browser. */
export async function registerForPushNotifications(): Promise<string | null> {
  if (SUPABASE_ANON_KEY !== LOCAL_PUBLIC_KEY) return null;
  const token = tabToken();
  connection ??= connect(token);
  void prepareBanners().catch(() => {});
  return token;
}

/** Hangs up: who has signed out is told nothing more. */
export function stopReceiving(): void {
  void connection?.disconnect();
  connection = null;
}

/** Lasts as long as the tab, so that a page loaded anew doesn't leave an address that nobody listens to. */
function tabToken(): string {
  const token = sessionStorage.getItem(TOKEN_KEY) ?? `tab-${randomText()}`;
  sessionStorage.setItem(TOKEN_KEY, token);
  return token;
}

function randomText(): string {
  return [...crypto.getRandomValues(new Uint8Array(16))]
    .map((byte) => byte.toString(16).padStart(2, '0'))
    .join('');
}

/** A connection of its own, as a phone's to the push service: it stays when the data client is replaced. */
function connect(token: string): RealtimeClient {
  const client = new RealtimeClient(`${SUPABASE_URL.replace(/^http/, 'ws')}/realtime/v1`, {
    params: { apikey: SUPABASE_ANON_KEY },
  });
  client
    .channel(`push:${token}`)
    .on('broadcast', { event: 'push' }, ({ payload }) =>
      receive(messageIn(payload as Record<string, unknown>)),
    )
    .subscribe();
  return client;
}

function receive(message: PushMessage): void {
  const isInFront = document.visibilityState === 'visible';
  const wantsBanner = !isInFront || presentationOf(message.data).shouldShowBanner;
  if (wantsBanner && !showBanner(message) && isInFront) bannersToDraw.tell(message);
  if (isInFront) received.tell(message);
}

function messageIn({ title, body, data }: Record<string, unknown>): PushMessage {
  return { title: String(title), body: String(body), data: payloadOf(data) };
}

/** Banners belong to a worker, so that a tap can open the app when its page has gone. */
async function prepareBanners(): Promise<void> {
  if (bannerWorker || !('serviceWorker' in navigator)) return;
  await navigator.serviceWorker.register('/notifications.js');
  bannerWorker = (await navigator.serviceWorker.ready).active;
  navigator.serviceWorker.addEventListener('message', ({ data }) => tapped.tell(messageIn(data)));
}

/** False where the user or the browser doesn't let a page show any. */
function showBanner(message: PushMessage): boolean {
  if (!bannerWorker || Notification.permission !== 'granted') return false;
  bannerWorker.postMessage(message);
  return true;
}

/** Shows at once what the app itself has to tell. */
export async function showNotice(message: PushMessage): Promise<void> {
  receive(message);
}

/** Nothing to arrange: this module asks for itself. */
export async function presentInForeground(): Promise<void> {}

/** Only pages that were installed have an icon. */
export async function showUnreadOnIcon(count: number): Promise<void> {
  await navigator.setAppBadge?.(count);
}

export function addNotificationReceivedListener(listener: (message: PushMessage) => void): Subscription {
  return received.listen(listener);
}

export function addNotificationResponseListener(listener: (message: PushMessage) => void): Subscription {
  return tapped.listen(listener);
}

/** The worker puts it into the address of the page that it opens. A page loaded anew is no second tap. */
export async function takeOpeningNotification(): Promise<PushMessage | null> {
  const address = new URL(location.href);
  const sent = address.searchParams.get('notification');
  if (!sent) return null;
  address.searchParams.delete('notification');
  history.replaceState(history.state, '', address);
  return messageIn(JSON.parse(sent) as Record<string, unknown>);
}
