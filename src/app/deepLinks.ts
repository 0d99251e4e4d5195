import { addEventListener, getInitialURL } from 'expo-linking';

import { navigationRef } from '../services/navigation';
import { openResetLink, resumeReset, type OwnSession, type ResetLink } from './resetLinks';
import { whenSignedIn } from './showingScreens';

const RESET_ADDRESS = 'sentrova://reset-password';
const SECRET = /[?#&](token_hash|access_token|code)=/;
const EXPIRED_LINK = 'This password reset link has expired or was already used. Please request a new one.';
const FOREIGN_LINK =
  'This reset link expired, was already used, or was opened on a different device than the one that requested it. ' +
  'Please request a new link and open it on this device.';

let hasStarted = false;
let followedAtStart: string | null = null;

/** Follows the link that started the app, and those that come until the returned function is called. */
export function followLinks(session: OwnSession): () => void {
  if (!hasStarted) resumeReset(session);
  hasStarted = true;
  getInitialURL().then(
    (url) => {
      // The system goes on naming it: what starts anew after an error would run into the same one. While a shift is
      // tracked, though, the app lives on when it is swiped away, and its next start may have another.
      if (url === followedAtStart) return;
      followedAtStart = url;
      handleLink(url, session);
    },
    () => {},
  );
  const listener = addEventListener('url', ({ url }) => handleLink(url, session));
  return () => listener.remove();
}

/** Opens what a link names, or with a link from a mail the screen for a new password. */
export function handleLink(url: string | null, session: OwnSession): void {
  if (!url) return;
  const link = toAppLink(url);
  const open = screenOf(link);
  if (open) return whenSignedIn(open);
  const resetLink = resetLinkOf(link);
  if (resetLink || SECRET.test(link)) leaveAddress();
  if (resetLink) openResetLink(resetLink, session);
}

/** Nobody finds a secret there, and reloading the page, or going back, doesn't open the link again. */
function leaveAddress(): void {
  globalThis.history?.replaceState(history.state, '', '/');
}

/** In the browser the page's own address takes the place of the app's scheme. */
function toAppLink(url: string): string {
  return url.replace(/^https?:\/\/[^/?#]+\/?/i, 'sentrova://');
}

function screenOf(link: string): (() => void) | null {
  if (isLinkTo(link, 'uniforms/success')) return () => navigationRef.navigate('UniformOrderHistory');
  if (isLinkTo(link, 'uniforms/cart')) return () => navigationRef.navigate('Cart');

  const shift = parseShiftDeepLink(link);
  if (shift) return () => navigationRef.navigate('ShiftDetail', shift);

  const chartId = /^sentrova:\/\/chart\/([^?#]+)/.exec(link)?.[1];
  return chartId ? () => navigationRef.navigate('ChartDetail', { chartId }) : null;
}

function isLinkTo(link: string, path: string): boolean {
  return link === `sentrova://${path}` || link.startsWith(`sentrova://${path}?`);
}

export function parseShiftDeepLink(link: string): { shiftId: string; autoCheckout: boolean } | null {
  const found = /^sentrova:\/\/shift\/([^/?#]+)(\/checkout)?/i.exec(link);
  return found ? { shiftId: found[1]!, autoCheckout: found[2] !== undefined } : null;
}

/** The parameters after "#", or after "?" where there is no "#". What can't be decoded is left out. */
export function parseSupabaseCallbackUrl(link: string): Partial<Record<string, string>> {
  const text = /#(.*)/s.exec(link)?.[1] ?? /\?(.*)/s.exec(link)?.[1] ?? '';
  const parameters: Partial<Record<string, string>> = {};
  for (const piece of text.split('&')) {
    const equals = piece.indexOf('=');
    if (equals < 0) continue;
    try {
      parameters[decodeURIComponent(piece.slice(0, equals))] = decodeURIComponent(piece.slice(equals + 1));
    } catch {
      continue;
    }
  }
  return parameters;
}

/** What a mailed link asks the server for, if it is one for a new password. */
function resetLinkOf(address: string): ResetLink | null {
  const { token_hash, code, type, access_token, refresh_token } = parseSupabaseCallbackUrl(address);
  const isResetLink = address.startsWith(RESET_ADDRESS);
  if (isResetLink && token_hash) {
    return {
      address,
      redeem: (auth) => auth.verifyOtp({ type: 'recovery', token_hash }),
      attempt: 'verify recovery token_hash',
      refusal: EXPIRED_LINK,
    };
  }
  if (isResetLink && code) {
    return {
      address,
      redeem: (auth) => auth.exchangeCodeForSession(code),
      attempt: 'exchange recovery code',
      refusal: FOREIGN_LINK,
    };
  }
  if (type === 'recovery' && access_token && refresh_token) {
    return {
      address,
      redeem: (auth) => auth.setSession({ access_token, refresh_token }),
      attempt: 'set recovery session',
      refusal: EXPIRED_LINK,
    };
  }
  return null;
}
