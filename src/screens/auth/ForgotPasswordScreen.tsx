import { useState } from 'react';

import { requestPasswordReset } from '@/api/session/requestPasswordReset';
import { Button } from '@/components/basics/Button';
import { FormField } from '@/components/fields/FormField';
import { useSending } from '@/components/forms/useSending';
import { IconDisc } from '@/components/basics/IconDisc';
import { ErrorBanner } from '@/components/states/ErrorBanner';
import { Text } from '@/components/basics/Text';
import type { ScreenProps } from '@/lib/navigation/routes';
import { colors } from '@/theme/tokens';

import { AuthCard, AuthFrame, BackToSignIn } from './AuthFrame';
import type { AuthRoutes } from './routes';

export function ForgotPasswordScreen({ navigation }: ScreenProps<AuthRoutes, 'ForgotPassword'>) {
  const [email, setEmail] = useState('');
  const { isSending, run } = useSending();
  const [sent, setSent] = useState(false);
  const [error, setError] = useState<string | null>(null);
  const address = email.trim();

  async function send() {
    if (!address) {
      setError('Please enter your email address.');
      return;
    }
    setError(null);
    await run(() => requestPasswordReset(address.toLowerCase()), {
      failureMessage: 'Failed to send reset email. Please try again.',
      tell: (_, message) => setError(message),
      then: () => setSent(true),
    });
  }

  const frame = {
    back: <BackToSignIn onPress={navigation.goBack} />,
    picture: <IconDisc icon="mail" color={colors.hvRed} />,
  };

  if (sent) {
    return (
      <AuthFrame
        {...frame}
        title="Check Your Email"
        subtitle={
          <>
            If a Sentrova account exists for{'\n'}
            <Text weight="bold">{address}</Text>
            {'\n'}you&apos;ll receive a reset link shortly.
          </>
        }
      >
        <Text size="label" color="textSecondary" align="center">
          Tap the link in the email to set your new password. Check your spam folder if it doesn&apos;t arrive
          within a few minutes.
        </Text>
        <Button label="Back to Sign In" onPress={navigation.goBack} />
      </AuthFrame>
    );
  }

  return (
    <AuthFrame
      {...frame}
      title="Reset Password"
      subtitle="Enter your email and we'll send you a link to set a new password."
    >
      <ErrorBanner message={error} />
      <AuthCard>
        <FormField
          label="Email Address"
          value={email}
          onChangeText={setEmail}
          placeholder="you@example.com"
          keyboardType="email-address"
          autoCapitalize="none"
          autoCorrect={false}
          autoComplete="email"
          autoFocus
          readOnly={isSending}
          returnKeyType="send"
          submitBehavior="submit"
          onSubmitEditing={send}
        />
        <Button label="Send Reset Link" busy={isSending} onPress={send} />
      </AuthCard>
    </AuthFrame>
  );
}
