import { plainCard, risingCard } from '../../lib/presentations';
import type { Routes } from '../../lib/routes';

export type AuthRoutes = {
  Login: undefined;
  ForgotPassword: undefined;
  /** Opened once the data client holds the session that a mailed link gives. */
  ResetPassword: undefined;
};

export const authRoutes: Routes<AuthRoutes> = {
  Login: {
    getComponent: () => require('./LoginScreen').LoginScreen,
    // Whoever signs out goes back to it.
    options: { ...plainCard, animationTypeForReplace: 'pop' },
  },
  ForgotPassword: { getComponent: () => require('./ForgotPasswordScreen').ForgotPasswordScreen },
  ResetPassword: {
    getComponent: () => require('./ResetPasswordScreen').ResetPasswordScreen,
    options: { ...risingCard, gestureEnabled: false },
  },
};
