import { plainCard, risingCard } from '@/lib/navigation/presentations';
import type { Routes } from '@/lib/navigation/routes';

import { LoginScreen } from './LoginScreen';
import { ForgotPasswordScreen } from './ForgotPasswordScreen';
import { ResetPasswordScreen } from './ResetPasswordScreen';

export type AuthRoutes = {
  Login: undefined;
  ForgotPassword: undefined;
  /** Opened once a mailed link has given a session for it. */
  ResetPassword: undefined;
};

export const authRoutes: Routes<AuthRoutes> = {
  Login: {
    getComponent: () => LoginScreen,
    // Signing out looks like going back to this screen.
    options: { ...plainCard, animationTypeForReplace: 'pop' },
  },
  ForgotPassword: { getComponent: () => ForgotPasswordScreen },
  ResetPassword: {
    getComponent: () => ResetPasswordScreen,
    options: { ...risingCard, gestureEnabled: false },
  },
};
