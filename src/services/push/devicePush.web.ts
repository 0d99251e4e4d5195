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

/** Closes the connection, so that a user who has signed out gets no more pushes. */
export function stopReceiving(): void {
  void connection?.disconnect();
  connection = null;
}

/** The address lasts as long as the tab, so that reloading the page leaves none behind to which nobody listens. */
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

/** Opens a connection for pushes alone, like a phone's to its push service. It stays when the data client is replaced. */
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

/** Has a service worker show the banners, so that a tap can open the app even when its page is closed. */
async function prepareBanners(): Promise<void> {
  if (bannerWorker || !('serviceWorker' in navigator)) return;
  await navigator.serviceWorker.register('/notifications.js');
  bannerWorker = (await navigator.serviceWorker.ready).active;
  navigator.serviceWorker.addEventListener('message', ({ data }) => tapped.tell(messageIn(data)));
}

/** Shows a banner. False if the user or the browser doesn't allow it. */
function showBanner(message: PushMessage): boolean {
  if (!bannerWorker || Notification.permission !== 'granted') return false;
  bannerWorker.postMessage(message);
  return true;
}

/** Shows a notification that the app has made itself. */
export async function showNotice(message: PushMessage): Promise<void> {
  receive(message);
}

/** Nothing to do: in a browser, this module itself decides how to present a notification. */
export async function presentInForeground(): Promise<void> {}

/** Only a page that was installed as an app has an icon. */
export async function showUnreadOnIcon(count: number): Promise<void> {
  await navigator.setAppBadge?.(count);
}

export function addNotificationReceivedListener(listener: (message: PushMessage) => void): Subscription {
  return received.listen(listener);
}

export function addNotificationResponseListener(listener: (message: PushMessage) => void): Subscription {
  return tapped.listen(listener);
}

/**
 * The notification whose tap opened this page. The service worker has put it into the page's address. It is removed there,
 * since reloading the page is no second tap.
 */
export async function takeOpeningNotification(): Promise<PushMessage | null> {
  const address = new URL(location.href);
  const sent = address.searchParams.get('notification');
  if (!sent) return null;
  address.searchParams.delete('notification');
  history.replaceState(history.state, '', address);
  return messageIn(JSON.parse(sent) as Record<string, unknown>);
}
