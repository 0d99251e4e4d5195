import { addEventListener, getInitialURL } from 'expo-linking';

import { messageOf, UNREACHABLE_SENTENCE } from '../lib/text/errorText';
import { showAlert } from '../services/alert';
import { askFirst } from '../services/ask';
import { navigationRef } from '../services/navigation';
import { isUnanswered } from '../services/data/lostAnswer';
import { isSettingPassword, whileSettingPassword } from '../services/signIn/settingPassword';
import { getOwnClient } from '../services/supabaseData';
import { isShowingSignedIn, whenSignedIn, whenSignedOut } from './showingScreens';

const EXPIRED_LINK = 'This password reset link has expired or was already used. Please request a new one.';
const FOREIGN_LINK =
  'This reset link expired, was already used, or was opened on a different device than the one that requested it. ' +
  'Please request a new link and open it on this device.';
const EARLY_LINK = 'Another password is being set right now. Open this link again when that is done.';

let followedAtStart: string | null = null;

/** Follows the link that started the app, and those that come until the returned function is called. */
export function followLinks(signOut: () => void): () => void {
  getInitialURL().then(
    (url) => {
      // The system goes on naming it: what starts anew after an error would run into the same one. While a shift is
      // tracked, though, the app lives on when it is swiped away, and its next start may have another.
      if (url === followedAtStart) return;
      followedAtStart = url;
      handleLink(url, signOut);
    },
    () => {},
  );
  const listener = addEventListener('url', ({ url }) => handleLink(url, signOut));
  return () => listener.remove();
}

/** Opens what a link names, or with a link from a mail the screen for a new password. */
export function handleLink(url: string | null, signOut: () => void): void {
  if (!url) return;
  const link = toAppLink(url);
  const open = screenOf(link);
  if (open) return whenSignedIn(open);
  // A grant brings a session of its own, which must not take the place of the one that somebody works with.
  const recover = recoveryOf(link);
  if (!recover) return;
  const start = () =>
    whenSignedOut(() => {
      if (isSettingPassword()) showAlert('Reset link not used yet', EARLY_LINK);
      else void whileSettingPassword(recover);
    });
  if (!isShowingSignedIn()) return start();
  askFirst('Set a new password?', 'You are signed in. To use this reset link, sign out first.', {
    yes: 'Sign Out',
    isDestructive: true,
    then() {
      start();
      signOut();
    },
  });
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

/** Turns the grant that a mailed link may carry into a session, for which the user then sets a new password. */
function recoveryOf(link: string): (() => Promise<void>) | null {
  const { token_hash, code, type, access_token, refresh_token } = parseSupabaseCallbackUrl(link);
  const isResetLink = link.startsWith('sentrova://reset-password');
  if (isResetLink && token_hash) {
    const verify = () => getOwnClient().auth.verifyOtp({ type: 'recovery', token_hash });
    return () => accept(verify, 'verify recovery token_hash', EXPIRED_LINK);
  }
  if (isResetLink && code) {
    const exchange = () => getOwnClient().auth.exchangeCodeForSession(code);
    return () => accept(exchange, 'exchange recovery code', FOREIGN_LINK);
  }
  if (type === 'recovery' && access_token && refresh_token) {
    const setSession = () => getOwnClient().auth.setSession({ access_token, refresh_token });
    return () => accept(setSession, 'set recovery session', EXPIRED_LINK);
  }
  return null;
}

async function accept(
  grant: () => Promise<{ error: Error | null }>,
  attempt: string,
  problem: string,
): Promise<void> {
  navigationRef.navigate('OpeningLink');
  const error = await grant().then(
    (answer) => answer.error,
    (failure: unknown) => failure,
  );
  if (error) {
    console.warn(`[DeepLink] Failed to ${attempt}:`, messageOf(error));
    if (navigationRef.getCurrentRoute()?.name === 'OpeningLink') navigationRef.goBack();
    showAlert('Reset link problem', isUnanswered(error) ? UNREACHABLE_SENTENCE : problem);
    return;
  }
  // A grant counts once: reloading the page must not try it again.
  globalThis.history?.replaceState(null, '', '/');
  // One that is open already may be another person's.
  whenSignedOut(() =>
    navigationRef.reset({ index: 1, routes: [{ name: 'Login' }, { name: 'ResetPassword' }] }),
  );
}
