import { useRef, useState } from 'react';
import { Image, View, type TextInput } from 'react-native';

import { Column, Row } from '@/components/basics/Box';
import { Button } from '@/components/basics/Button';
import { FormField } from '@/components/fields/FormField';
import { PasswordField } from '@/components/fields/PasswordField';
import { ErrorBanner } from '@/components/states/ErrorBanner';
import { Text } from '@/components/basics/Text';
import { TextButton } from '@/components/basics/TextButton';
import { useColor } from '@/components/basics/useColor';
import { useAuth } from '@/contexts/session/AuthProvider';
import { useOnboarding } from '@/contexts/session/OnboardingProvider';
import { getBiometricDisplayName, getBiometricIconName } from '@/lib/biometricType';
import type { ScreenProps } from '@/lib/navigation/routes';
import { openWebsite } from '@/services/website';
import { colors, spacing } from '@/theme/tokens';

import { AuthCard, AuthFrame } from './AuthFrame';
import type { AuthRoutes } from './routes';
import { useSignIn } from './useSignIn';

/** Part of the message for people who sign in with their old password from the previous system. */
const PASSWORD_UPDATED = 'Sentrova password has been updated';

export function LoginScreen({ navigation }: ScreenProps<AuthRoutes, 'Login'>) {
  const { configError, outBecause } = useAuth();
  const { biometric } = useOnboarding();
  const { running, error, savedEmail, signInWithPassword, signInWithBiometric } = useSignIn();
  const [email, setEmail] = useState('');
  const [password, setPassword] = useState('');
  const [typedSince, setTypedSince] = useState(false);
  const passwordField = useRef<TextInput>(null);

  const isBusy = running !== null;
  const offersReset = !typedSince && error?.includes(PASSWORD_UPDATED);
  const openReset = () => navigation.navigate('ForgotPassword');

  function submit() {
    setTypedSince(false);
    void signInWithPassword(email.trim(), password);
  }
  function type(change: (text: string) => void) {
    return (text: string) => {
      setTypedSince(true);
      change(text);
    };
  }

  return (
    <AuthFrame picture={<AppTile />} title="Welcome!" subtitle="Sign in to continue to Sentrova">
      {biometric.isAvailable && biometric.isEnabled && (
        <>
          <Column gap="sm">
            <Button
              kind="secondary"
              icon={getBiometricIconName(biometric.type)}
              label={`Sign in with ${getBiometricDisplayName(biometric.type)}`}
              busy={running === 'biometric'}
              disabled={running === 'password'}
              onPress={() => void signInWithBiometric()}
            />
            {savedEmail && (
              <Text size="note" color="textSecondary" align="center">
                as {savedEmail}
              </Text>
            )}
          </Column>
          <OrLine />
        </>
      )}
      <AuthCard
        notice={
          <ErrorBanner message={configError ?? error ?? (typedSince ? null : outBecause)}>
            {offersReset && <Button kind="secondary" label="Reset Password" onPress={openReset} />}
          </ErrorBanner>
        }
      >
        <FormField
          label="Email"
          value={email}
          onChangeText={type(setEmail)}
          placeholder="you@example.com"
          keyboardType="email-address"
          autoCapitalize="none"
          autoCorrect={false}
          autoComplete="email"
          textContentType="username"
          readOnly={isBusy}
          returnKeyType="next"
          submitBehavior="submit"
          onSubmitEditing={() => passwordField.current?.focus()}
        />
        <PasswordField
          ref={passwordField}
          label="Password"
          value={password}
          onChangeText={type(setPassword)}
          placeholder="Your password"
          readOnly={isBusy}
          returnKeyType="go"
          onSubmitEditing={submit}
        />
        <Button
          label="LOG IN"
          busy={running === 'password'}
          disabled={running === 'biometric'}
          onPress={submit}
        />
        <TextButton
          isInLine
          label="Forgot password?"
          color="textSecondary"
          style={{ alignSelf: 'center' }}
          onPress={openReset}
        />
      </AuthCard>
      <Row wrap justify="center" style={{ columnGap: spacing.xs }}>
        <Text size="note" color="textSecondary">
          By signing in, you agree to our
        </Text>
        <TextButton
          accessibilityRole="link"
          label="Terms of Service"
          size="note"
          color={colors.hvRed}
          onPress={() => openWebsite('/terms.html')}
        />
      </Row>
    </AuthFrame>
  );
}

function AppTile() {
  return (
    <Column center style={{ width: 88, height: 88, borderRadius: 24, backgroundColor: colors.hvRed }}>
      <Image source={require('../../../assets/hv-icon-white.png')} style={{ width: 64, height: 64 }} />
    </Column>
  );
}

function OrLine() {
  const line = <View style={{ flex: 1, height: 1, backgroundColor: useColor('divider') }} />;
  return (
    <Row gap="md">
      {line}
      <Text size="note" color="textSecondary">
        or
      </Text>
      {line}
    </Row>
  );
}
