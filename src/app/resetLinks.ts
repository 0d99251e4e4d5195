import { RESET_LINK_QUESTION } from '../components/useSignOut';
import { createQueue } from '../lib/state/createQueue';
import { messageOf, UNREACHABLE_SENTENCE } from '../lib/text/errorText';
import { showAlert } from '../services/alert';
import { ask } from '../services/ask';
import { isUnanswered } from '../services/data/lostAnswer';
import { navigationRef } from '../services/navigation';
import { changeSession } from '../services/signIn/changeSession';
import { openSpareClient, type DataClient, type SpareClient } from '../services/supabaseData';
import { screensShown } from './showingScreens';

const MAYBE_USED = `${UNREACHABLE_SENTENCE} If the link doesn't open then, request a new one.`;

export interface OwnSession {
  isSignedIn(): boolean;
  signOut(): Promise<void>;
}

export interface ResetLink {
  address: string;
  /** Asks for the session that the link stands for. */
  redeem(auth: DataClient['auth']): Promise<{ error: Error | null }>;
  attempt: string;
  refusal: string;
}

const oneByOne = createQueue();
const underWay = new Set<string>();
let openedLast: string | null = null;

/** Leads from a mailed link to the screen for the new password. Only then the phone's own session is replaced. */
export function openResetLink(link: ResetLink, session: OwnSession): void {
  if (underWay.has(link.address)) return;
  underWay.add(link.address);
  oneByOne(() => follow(link, session))
    .catch((error) => showAlert('Reset link problem', messageOf(error)))
    .finally(() => underWay.delete(link.address));
}

async function follow(link: ResetLink, session: OwnSession): Promise<void> {
  await screensShown('any');
  // Whoever taps it again wants to go on where they were.
  if (openedLast === link.address && currentScreen() === 'ResetPassword') return;
  const spare = openSpareClient();
  const isOpening = await onceSignedOut(session, () => navigationRef.navigate('OpeningLink'));
  const isOpen = isOpening && (await redeem(link, spare)) && (await openScreen(spare, session));
  if (isOpen) openedLast = link.address;
  else spare.drop();
}

async function redeem({ redeem: ask, attempt, refusal }: ResetLink, { auth }: SpareClient): Promise<boolean> {
  const error = await ask(auth).then(
    (answer) => answer.error,
    (failure: unknown) => failure,
  );
  if (!error) return true;
  console.warn(`[DeepLink] Failed to ${attempt}:`, messageOf(error));
  if (currentScreen() === 'OpeningLink') navigationRef.goBack();
  showAlert('Reset link problem', isUnanswered(error) ? MAYBE_USED : refusal);
  return false;
}

function openScreen(spare: SpareClient, session: OwnSession): Promise<boolean> {
  // A grant counts once: reloading the page must not try it again.
  globalThis.history?.replaceState(null, '', '/');
  return onceSignedOut(session, async () => {
    await spare.takePlace();
    // One that is open already may be another person's.
    navigationRef.reset({ index: 1, routes: [{ name: 'Login' }, { name: 'ResetPassword' }] });
  });
}

/** Asks whoever is signed in to sign out first. False if they stay. */
async function onceSignedOut(session: OwnSession, open: () => unknown): Promise<boolean> {
  for (;;) {
    // Somebody may be signing in right now.
    await changeSession(async () => {});
    if (session.isSignedIn()) {
      const isLeaving = await ask(
        RESET_LINK_QUESTION,
        'You are signed in. To use this reset link, sign out first.',
        {
          yes: 'Sign Out',
          isDestructive: true,
        },
      );
      if (isLeaving) await session.signOut().catch(() => {});
      else if (session.isSignedIn()) return false;
      continue;
    }
    await screensShown('signedOut');
    const isDone = await changeSession(async () => {
      if (session.isSignedIn()) return false;
      await open();
      return true;
    });
    if (isDone) return true;
  }
}

const currentScreen = () => navigationRef.getCurrentRoute()?.name;
