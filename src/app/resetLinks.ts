import { CommonActions, StackActions } from '@react-navigation/native';
import type { AuthError } from '@supabase/supabase-js';

import { ACCOUNT_DEACTIVATED_MESSAGE } from '../api/session/signIn';
import { RESET_LINK_PROBLEM, RESET_LINK_QUESTION } from '../components/useSignOut';
import { createQueue } from '../lib/state/createQueue';
import { createStore } from '../lib/state/store';
import { messageOf, UNREACHABLE_SENTENCE } from '../lib/text/errorText';
import { showAlert } from '../services/alert';
import { ask } from '../services/ask';
import { navigationRef } from '../services/navigation';
import { changeSession } from '../services/signIn/changeSession';
import { hasNoVerdict } from '../services/signIn/hostedSignIn';
import {
  beginReset,
  endReset,
  isShownReset,
  keepReset,
  openedReset,
  restoreReset,
  showReset,
  type PasswordReset,
} from '../services/signIn/passwordReset';
import { screensShown } from './showingScreens';

const MAYBE_USED = `${UNREACHABLE_SENTENCE} If the link doesn't open then, request a new one.`;

export interface OwnSession {
  isSignedIn(): boolean;
  signOut(): Promise<void>;
}

export interface ResetLink {
  address: string;
  /** Asks the server for the session that the link stands for. */
  redeem(auth: PasswordReset['auth']): Promise<{ error: AuthError | null }>;
  attempt: string;
  refusal: string;
}

/** Whether a reset link is being opened, and how the user can cancel that. `OpeningLink` covers the app meanwhile. */
export const openingLink = createStore({ isOpening: false, cancel: null as (() => void) | null });

const oneByOne = createQueue();
const underWay = new Set<string>();

/** Leads from a mailed link to the screen for the new password. A link that doesn't open signs nobody out. */
export function openResetLink(link: ResetLink, session: OwnSession): void {
  if (underWay.has(link.address)) return;
  underWay.add(link.address);
  oneByOne(() => follow(link, session))
    .catch((error) => showAlert(RESET_LINK_PROBLEM, messageOf(error)))
    .finally(() => underWay.delete(link.address));
}

/** Brings back the screen for the new password, if it was open when the app ended. */
export function resumeReset(session: OwnSession): void {
  oneByOne(async () => {
    await screensShown('any');
    const address = await restoreReset();
    if (address && !session.isSignedIn()) await showScreen(address, session);
  }).catch((error) => console.warn('[DeepLink] Failed to resume a reset:', messageOf(error)));
}

async function follow(link: ResetLink, session: OwnSession): Promise<void> {
  await screensShown('any');
  // Somebody may be signing in right now. This waits until they have.
  await changeSession(async () => {});
  const isOnScreen = isShownReset(link.address) && currentScreen() === 'ResetPassword';
  if (!isOnScreen && (await mayOpen(session))) await openCovered(link, session);
}

async function mayOpen(session: OwnSession): Promise<boolean> {
  if (!session.isSignedIn()) return true;
  const isLeaving = await ask(
    RESET_LINK_QUESTION,
    'You are signed in. To use this reset link, sign out first.',
    { yes: 'Sign Out', isDestructive: true },
  );
  return isLeaving || !session.isSignedIn();
}

async function openCovered(link: ResetLink, session: OwnSession): Promise<void> {
  const isCancelled = new Promise<'cancelled'>((resolve) =>
    openingLink.change({ isOpening: true, cancel: () => resolve('cancelled') }),
  );
  try {
    const problem = await Promise.race([redeemOnce(link), isCancelled]);
    if (problem === 'cancelled') return;
    if (problem) return showAlert(RESET_LINK_PROBLEM, problem);
    openingLink.change({ cancel: null });
    await showScreen(link.address, session);
  } finally {
    openingLink.change({ isOpening: false, cancel: null });
  }
}

async function showScreen(address: string, session: OwnSession): Promise<void> {
  if (session.isSignedIn()) await session.signOut().catch(() => {});
  await screensShown('signedOut');
  showReset(address);
  // A reset screen that is already open may belong to another account.
  const isOpen = currentScreen() === 'ResetPassword';
  navigationRef.dispatch(
    isOpen ? StackActions.replace('ResetPassword') : CommonActions.navigate('ResetPassword'),
  );
}

const redeeming = new Map<string, Promise<string | null>>();

/**
 * Opens a link at the server. A request that the user has cancelled goes on, and the next tap on the same link uses its
 * outcome. Returns the problem to show, or null when the link was opened.
 */
function redeemOnce(link: ResetLink): Promise<string | null> {
  const running = redeeming.get(link.address) ?? redeem(link);
  redeeming.set(link.address, running);
  return running.finally(() => redeeming.delete(link.address));
}

async function redeem({ address, redeem: send, attempt, refusal }: ResetLink): Promise<string | null> {
  const kept = openedReset(address);
  const reset = kept ?? beginReset();
  const { auth } = reset;
  // A session that this link has opened before may have ended since, as when the password was set on another device.
  const { error } = await (kept ? auth.getUser() : send(auth));
  if (!error) {
    if (!kept) keepReset(address, reset);
    return null;
  }
  console.warn(`[DeepLink] Failed to ${attempt}:`, messageOf(error));
  const isRefused = !hasNoVerdict(error);
  if (isRefused) endReset(reset);
  if (error.code === 'user_banned') return ACCOUNT_DEACTIVATED_MESSAGE;
  if (isRefused) return refusal;
  return kept ? UNREACHABLE_SENTENCE : MAYBE_USED;
}

const currentScreen = () => navigationRef.getCurrentRoute()?.name;
