import { plainCard, risingCard } from '@/lib/navigation/presentations';
import type { Routes } from '@/lib/navigation/routes';

import { LoginScreen } from './LoginScreen';
import { ForgotPasswordScreen } from './ForgotPasswordScreen';
import { OpeningLinkScreen } from './OpeningLinkScreen';
import { ResetPasswordScreen } from './ResetPasswordScreen';

export type AuthRoutes = {
  Login: undefined;
  ForgotPassword: undefined;
  /** While the server checks a mailed link. */
  OpeningLink: undefined;
  /** Opened once the data client holds the session that a mailed link gives. */
  ResetPassword: undefined;
};

export const authRoutes: Routes<AuthRoutes> = {
  Login: {
    getComponent: () => LoginScreen,
    // Whoever signs out goes back to it.
    options: { ...plainCard, animationTypeForReplace: 'pop' },
  },
  ForgotPassword: { getComponent: () => ForgotPasswordScreen },
  OpeningLink: {
    getComponent: () => OpeningLinkScreen,
    options: { ...plainCard, gestureEnabled: false },
  },
  ResetPassword: {
    getComponent: () => ResetPasswordScreen,
    options: { ...risingCard, gestureEnabled: false },
  },
};
