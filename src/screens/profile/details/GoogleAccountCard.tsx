import { useEffect, useEffectEvent } from 'react';

import { endGoogleLink, GOOGLE_RETURN_ADDRESS, googleLinkAddress } from '@/api/googleAccount';
import { fetchUserProfileByAuthId, type UserProfile } from '@/api/userProfile';
import { Column, Row } from '@/components/basics/Box';
import { Button } from '@/components/basics/Button';
import { Icon } from '@/components/basics/Icon';
import { Text } from '@/components/basics/Text';
import { useSending } from '@/components/forms/useSending';
import { SectionCard } from '@/components/screen/SectionCard';
import { useAuth } from '@/contexts/session/AuthProvider';
import { showAlert } from '@/services/alert';
import { askFirst } from '@/services/ask';
import { watchAppReturn } from '@/services/appReturn';
import { visitSignIn } from '@/services/visitSignIn';

/** Links the person's Google account, or ends the link. */
export function GoogleAccountCard({ profile: { googleLinked, googleEmail } }: { profile: UserProfile }) {
  return (
    <SectionCard title="Connected Accounts">
      {googleLinked ? (
        <Row wrap gap="md">
          <Icon name="logo-google" size={24} />
          <Column gap={2} style={{ flexGrow: 1, flexBasis: 200, flexShrink: 1 }}>
            <Text weight="semiBold">Google Account</Text>
            <Text size="label" color="textSecondary">
              {googleEmail || 'Connected'}
            </Text>
          </Column>
          <DisconnectButton />
        </Row>
      ) : (
        <ConnectButton />
      )}
      <Text size="caption" color="textQuiet">
        Connect your Google account to enable calendar sync and Google Workspace features.
      </Text>
    </SectionCard>
  );
}

function ConnectButton() {
  const { user, refreshProfile } = useAuth();
  const { isSending, run } = useSending();
  // The user may return to the app before they have finished at Google, so the profile is read again at each return.
  const readAgain = useEffectEvent(() => void refreshProfile());
  useEffect(() => watchAppReturn(() => readAgain()), []);
  const connect = () =>
    run(
      async () => {
        const wasSentBack = await visitSignIn(googleLinkAddress(user!.userId), GOOGLE_RETURN_ADDRESS);
        // Google also sends the user back if they have refused, so the profile tells whether the account is linked.
        const { googleLinked } = await fetchUserProfileByAuthId(user!.chatUserId!);
        void refreshProfile();
        if (googleLinked) showAlert('Success', 'Your Google account has been connected.');
        else if (wasSentBack) showAlert('Not connected', 'Your Google account has not been connected.');
      },
      { failureTitle: 'Error', failureMessage: 'Failed to connect Google account. Please try again.' },
    );
  return (
    <Button
      kind="secondary"
      icon="logo-google"
      label="Connect to Google"
      busy={isSending}
      onPress={() => void connect()}
    />
  );
}

function DisconnectButton() {
  const { refreshProfile } = useAuth();
  const { isSending, run } = useSending();
  const disconnect = () =>
    run(
      // The profile is read again even after a failure: the link may have ended, and only the answer got lost.
      () => endGoogleLink().finally(() => void refreshProfile()),
      {
        failureTitle: 'Error',
        failureMessage: 'Failed to disconnect. Please try again.',
        success: () => ['Success', 'Your Google account has been disconnected.'],
      },
    );
  function ask() {
    askFirst('Disconnect Google', 'Are you sure you want to disconnect your Google account?', {
      yes: 'Disconnect',
      isDestructive: true,
      then: disconnect,
    });
  }
  return <Button isSmall kind="destructive" label="Disconnect" busy={isSending} onPress={ask} />;
}
