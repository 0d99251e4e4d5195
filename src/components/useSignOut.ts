import { findUncharted, findUnsavedCharts } from '../api/charts/uncharted';
import { charting } from '../contexts/charts/sendWaiting';
import { useAuth } from '../contexts/session/AuthProvider';
import { useOneAtATime } from '../lib/state/useOneAtATime';
import { countOf } from '../lib/text/countOf';
import { askFirst } from '../services/ask';
import { actionsUnderWay } from '../services/location/requiredLocation';

import { isTextMissing } from './editors/unsavedText';

export const SIGN_OUT_QUESTION = 'Sign Out';
export const RESET_LINK_QUESTION = 'Set a new password?';
export const RESET_LINK_PROBLEM = 'Reset link problem';
/** What helps people out of a locked app, where no other alert shows. */
export const SHOWN_WHEN_LOCKED = [SIGN_OUT_QUESTION, RESET_LINK_QUESTION, RESET_LINK_PROBLEM];

/** Signs out, if the user says that they mean it. */
export function useSignOut(): () => void {
  const { logout } = useAuth();
  const [, runAlone] = useOneAtATime();
  return async () => {
    const lost = await runAlone(whatIsLost);
    if (!lost) return;
    const question = ['Are you sure you want to sign out?', ...lost];
    askFirst(SIGN_OUT_QUESTION, question.join('\n\n'), {
      yes: 'Sign Out',
      isDestructive: true,
      then: logout,
    });
  };
}

/** Nobody else can send it. */
const UNSENT =
  'Some of what you documented for patients is not sent yet. It waits until you sign in on this phone again.';

const UNSAVED =
  'What you wrote for an event or an order may not be saved yet. It waits until you sign in on this phone again.';

async function whatIsLost(): Promise<string[]> {
  const uncharted = (await findUncharted()).length;
  const isUnsent =
    charting.some(({ findUnsent }) => findUnsent().length > 0) || (await findUnsavedCharts()).length > 0;
  return [
    ...(isUnsent ? [UNSENT] : []),
    // The lock screen shows it too: no name of a patient.
    ...(uncharted > 0
      ? [
          `${countOf(uncharted, 'patient')} without a chart: what you entered waits until you sign in on this phone again.`,
        ]
      : []),
    ...((await isTextMissing()) ? [UNSAVED] : []),
    ...actionsUnderWay().map(
      (action) => `Your phone is still looking for its position to ${action}. It won't if you sign out now.`,
    ),
  ];
}
