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
      // The system goes on naming the link that started the app. Without this check, the app would open it again when the
      // screens are mounted anew, as after an error. A different link counts as new: while a shift is tracked, the app lives
      // on when it is swiped away, and another link may open it next.
      if (url === followedAtStart) return;
      followedAtStart = url;
      handleLink(url, session);
    },
    () => {},
  );
  const listener = addEventListener('url', ({ url }) => handleLink(url, session));
  return () => listener.remove();
}

/** Opens the screen that a link names. A password reset link from a mail opens the screen for the new password. */
export function handleLink(url: string | null, session: OwnSession): void {
  if (!url) return;
  const link = toAppLink(url);
  const open = screenOf(link);
  if (open) return whenSignedIn(open);
  const resetLink = resetLinkOf(link);
  if (resetLink || SECRET.test(link)) leaveAddress();
  if (resetLink) openResetLink(resetLink, session);
}

/**
 * Removes the link from the browser's address bar. So nobody finds a secret there, and reloading the page, or going back,
 * doesn't open the link again.
 */
function leaveAddress(): void {
  globalThis.history?.replaceState(history.state, '', '/');
}

/** Turns a web address of the app into a link with the app's own scheme. */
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

/** The reset link in this address, with the request that opens it; null if the address is no reset link. */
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
