import { showAlert } from '../services/alert';
import { navigationRef } from '../services/navigation';
import { getDataClient } from '../services/supabaseData';
import { whenSignedIn, whenSignedOut } from './whenSignedIn';

const EXPIRED_LINK = 'This password reset link has expired or was already used. Please request a new one.';
const FOREIGN_LINK =
  'This reset link expired, was already used, or was opened on a different device than the one that requested it. ' +
  'Please request a new link and open it on this device.';

/** Opens what a link names, or the screen for a new password once the link's grant is accepted. */
export async function handleLink(url: string | null): Promise<void> {
  if (!url) return;
  const link = toAppLink(url);
  const open = screenOf(link);
  if (open) whenSignedIn(open);
  else if (await acceptRecovery(link)) {
    // A grant counts once: reloading the page must not try it again.
    globalThis.history?.replaceState(null, '', '/');
    whenSignedOut(() => navigationRef.navigate('ResetPassword'));
  }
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

/** Turns the grant that a mailed link carries into a session. False when there is none or it is refused. */
async function acceptRecovery(link: string): Promise<boolean> {
  const { token_hash, code, type, access_token, refresh_token } = parseSupabaseCallbackUrl(link);
  const isResetLink = link.startsWith('sentrova://reset-password');
  const { auth } = getDataClient();

  if (isResetLink && token_hash) {
    const { error } = await auth.verifyOtp({ type: 'recovery', token_hash });
    return accepted(error, 'verify recovery token_hash', EXPIRED_LINK);
  }
  if (isResetLink && code) {
    const { error } = await auth.exchangeCodeForSession(code);
    return accepted(error, 'exchange recovery code', FOREIGN_LINK);
  }
  if (type === 'recovery' && access_token && refresh_token) {
    const { error } = await auth.setSession({ access_token, refresh_token });
    return accepted(error, 'set recovery session', EXPIRED_LINK);
  }
  return false;
}

function accepted(error: Error | null, attempt: string, message: string): boolean {
  if (!error) return true;
  console.warn(`[DeepLink] Failed to ${attempt}:`, error.message);
  showAlert('Reset link problem', message);
  return false;
}
