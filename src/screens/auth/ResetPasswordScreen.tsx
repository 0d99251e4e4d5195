import { isAuthSessionMissingError } from '@supabase/supabase-js';
import { usePreventRemove } from '@react-navigation/native';
import { useEffect, useRef, useState, type ComponentPropsWithRef } from 'react';
import type { TextInput } from 'react-native';

import { AccountDeactivatedError } from '@/api/session/signIn';
import { Button } from '@/components/basics/Button';
import { useFocusOnOpen } from '@/components/fields/useFocusOnOpen';
import { PasswordField } from '@/components/fields/PasswordField';
import { useSending } from '@/components/forms/useSending';
import { IconButton } from '@/components/basics/IconButton';
import { IconDisc } from '@/components/basics/IconDisc';
import { ErrorBanner } from '@/components/states/ErrorBanner';
import { Text } from '@/components/basics/Text';
import { useAuth } from '@/contexts/session/AuthProvider';
import { sendAgainIfLost } from '@/services/unsent/lostAnswer';
import { askBeforePageExit } from '@/services/device/pageExit';
import { changeSession } from '@/services/signIn/changeSession';
import { hasNoVerdict } from '@/services/signIn/hostedSignIn';
import { keepSession } from '@/services/signIn/ownSession';
import { endReset, leaveReset, shownReset, type PasswordReset } from '@/services/signIn/passwordReset';
import { renewBiometricCredentials } from '@/services/signIn/savedCredentials';
import type { ScreenProps } from '@/lib/navigation/routes';
import { colors } from '@/theme/tokens';

import { AuthCard, AuthFrame, BackToSignIn } from './AuthFrame';
import type { AuthRoutes } from './routes';

const MIN_LENGTH = 8;
/** A password that is set on another device ends the session that the reset link has opened here. */
const LINK_OVER =
  'This reset link no longer works. If you set a new password on another device, sign in with that, or ' +
  'request a new link.';

/** Sets a new password for the user of the session that a mailed link has given, and signs in with it. */
export function ResetPasswordScreen({ navigation }: ScreenProps<AuthRoutes, 'ResetPassword'>) {
  const { loginWithSession } = useAuth();
  const [reset] = useState(shownReset);
  const { auth, maybeSet, until } = reset;
  const email = useEmail(reset);
  useEffect(() => () => leaveReset(reset), [reset]);
  /** Why the reset link no longer works. */
  const overBecause = useRef(LINK_OVER);
  const [password, setPassword] = useState('');
  const [confirmation, setConfirmation] = useState('');
  const { isSending, run } = useSending();
  // Setting the password signs its user in. Nobody may leave the screen before that, or others might find the account open.
  usePreventRemove(isSending, () => {});
  useEffect(() => (isSending ? askBeforePageExit() : undefined), [isSending]);
  const [error, setError] = useState<string | null>(null);
  const passwordField = useFocusOnOpen();
  const confirmationField = useRef<TextInput>(null);

  async function submit() {
    const problem = problemWith(password, confirmation);
    setError(problem);
    if (problem) return;
    await run(
      () =>
        changeSession(async () => {
          await sendAgainIfLost(async () => {
            const { error: refusal } = await auth.updateUser({ password });
            const isSet = refusal?.code === 'same_password' && maybeSet.has(password);
            if (!refusal || hasNoVerdict(refusal)) maybeSet.add(password);
            if (isAuthSessionMissingError(refusal) || refusal?.code?.startsWith('refresh_token')) {
              endReset(reset);
              throw new Error(overBecause.current);
            }
            if (refusal && !isSet) throw refusal;
          });
          const { session } = (await auth.getSession()).data;
          if (!session) return;
          await renewBiometricCredentials(session.user.email ?? '', password).catch(() => {});
          await keepSession({ ...session, expires_at: until / 1000 });
          endReset(reset);
          await loginWithSession(session).catch((refusal) => {
            if (refusal instanceof AccountDeactivatedError) overBecause.current = refusal.message;
            throw refusal;
          });
        }),
      {
        failureMessage: 'Failed to set password. Please try again.',
        tell: (_, message) => setError(message),
      },
    );
  }

  return (
    <AuthFrame
      back={<BackToSignIn disabled={isSending} onPress={() => navigation.popTo('Login')} />}
      picture={<IconDisc icon="lock-closed" color={colors.hvRed} />}
      title="Set New Password"
      subtitle={
        email && (
          <>
            for <Text weight="bold">{email}</Text>
          </>
        )
      }
    >
      <ErrorBanner message={error} />
      <AuthCard>
        <NewPasswordField
          ref={passwordField}
          label="New Password"
          placeholder="At least 8 characters"
          value={password}
          onChangeText={setPassword}
          readOnly={isSending}
          returnKeyType="next"
          submitBehavior="submit"
          onSubmitEditing={() => confirmationField.current?.focus()}
        />
        <NewPasswordField
          ref={confirmationField}
          label="Confirm Password"
          placeholder="Re-enter password"
          value={confirmation}
          onChangeText={setConfirmation}
          readOnly={isSending}
          returnKeyType="go"
          onSubmitEditing={submit}
        />
        <Button label="Set Password & Sign In" busy={isSending} onPress={submit} />
      </AuthCard>
      <Text size="label" color="textSecondary" align="center">
        You&apos;ll be signed in automatically after setting your password.
      </Text>
    </AuthFrame>
  );
}

function problemWith(password: string, confirmation: string): string | null {
  if (!password) return 'Please enter a new password.';
  if (password.length < MIN_LENGTH) return 'Password must be at least 8 characters.';
  return password === confirmation ? null : 'Passwords do not match.';
}

function useEmail({ auth }: PasswordReset): string | undefined {
  const [email, setEmail] = useState<string>();
  useEffect(() => {
    auth
      .getSession()
      .then(({ data }) => setEmail(data.session?.user.email))
      .catch(() => {});
  }, [auth]);
  return email;
}

function NewPasswordField({ label, ...input }: ComponentPropsWithRef<typeof PasswordField>) {
  const [isShown, setShown] = useState(false);
  return (
    <PasswordField
      label={label}
      secureTextEntry={!isShown}
      autoComplete="new-password"
      textContentType="newPassword"
      accessory={
        <IconButton
          icon={isShown ? 'eye-off-outline' : 'eye-outline'}
          label={`${isShown ? 'Hide' : 'Show'} ${label.toLowerCase()}`}
          color="iconSecondary"
          onPress={() => setShown(!isShown)}
        />
      }
      {...input}
    />
  );
}
