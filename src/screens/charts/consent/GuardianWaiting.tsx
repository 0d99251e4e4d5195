import { StackActions, useNavigation } from '@react-navigation/native';

import { guardianLinkToken, type GuardianAuthorization } from '@/api/charts/guardians';
import { hasGuardianTexted } from '@/api/chat/chartThreads';
import { Column, Row } from '@/components/basics/Box';
import { Spinner } from '@/components/basics/Spinner';
import { Text } from '@/components/basics/Text';
import { QrCode } from '@/components/codes/QrCode';
import { ErrorState } from '@/components/states/ErrorState';
import { Notice } from '@/components/states/Notice';
import { useGuardianThread } from '@/contexts/chat/useGuardianThread';
import { useLoaded } from '@/contexts/data/useLoaded';
import { formatPhoneNumber } from '@/lib/text/phoneNumber';
import { SERVER_URL } from '@/services/config';

import { OverrideLink, UnderlinedLink } from './ConsentLinks';

interface GuardianWaitingProps {
  request: GuardianAuthorization;
  onStartOver: () => void;
  onVerbal: () => void;
  onOverride: () => void;
}

/** Waits for the answer of a guardian who gets the link by text, or scans it from this screen. */
export function GuardianWaiting({ request, onStartOver, onVerbal, onOverride }: GuardianWaitingProps) {
  const isByText = request.guardianPhone !== null;
  return (
    <Column gap="md" style={{ flexGrow: 1 }}>
      {isByText ? <TextSent request={request} /> : <CodeToScan requestId={request.id} />}
      <Column>
        <UnderlinedLink
          label={isByText ? 'Wrong number? Resend' : 'Cancel and start over'}
          onPress={onStartOver}
        />
        <UnderlinedLink
          label="Guardian gave verbal consent — record manually"
          color="accent"
          onPress={onVerbal}
        />
        <OverrideLink onPress={onOverride} />
      </Column>
    </Column>
  );
}

function CodeToScan({ requestId }: { requestId: string }) {
  const { data: token, failed, isRefreshing, refresh } = useLoaded(guardianLinkToken(requestId));
  if (failed) {
    return <ErrorState title="The code didn't load" retrying={isRefreshing} onRetry={refresh} />;
  }
  return (
    <Notice icon="qr-code-outline" title="Show this to the guardian">
      {token && (
        <QrCode
          size={220}
          label="Link to the consent form"
          text={`${SERVER_URL}/guardian-auth?token=${encodeURIComponent(token)}`}
        />
      )}
      <Explanation text="The guardian scans this with their phone camera. The form opens in their browser — no app install required." />
      <WaitingLine />
    </Notice>
  );
}

function TextSent({ request }: { request: GuardianAuthorization }) {
  // The request is stored, but the connection may have broken off before its text was sent.
  const isUnsure = request.smsSentAt === null;
  return (
    <Notice
      icon={isUnsure ? 'alert' : 'time-outline'}
      color={isUnsure ? 'alert' : undefined}
      title={isUnsure ? 'The text may not have been sent' : 'Request Sent'}
      message={isUnsure ? 'Send it again if the guardian has no link yet:' : 'Authorization link sent to'}
    >
      <Text size="hero" weight="bold" align="center">
        {request.guardianPhone && formatPhoneNumber(request.guardianPhone)}
      </Text>
      <Explanation text="Waiting for guardian to complete the form. This page will update automatically." />
      <WaitingLine />
      <TextBack request={request} />
    </Notice>
  );
}

/** The way to what the guardian has texted instead of completing the form, or besides. */
function TextBack({ request: { chartId, smsSentAt } }: { request: GuardianAuthorization }) {
  const navigation = useNavigation();
  const thread = useGuardianThread(chartId);
  const hasTexted = useLoaded(thread && smsSentAt ? hasGuardianTexted(thread.id, smsSentAt) : null).data;
  const conversation = { chartId, initialTab: 'chat', conversation: 'chart_guardian' };
  return (
    hasTexted && (
      <UnderlinedLink
        label="The guardian has texted you"
        color="accent"
        onPress={() => navigation.dispatch(StackActions.popTo('ChartDetail', conversation))}
      />
    )
  );
}

function Explanation({ text }: { text: string }) {
  return (
    <Text color="textSecondary" align="center" style={{ maxWidth: 420 }}>
      {text}
    </Text>
  );
}

function WaitingLine() {
  return (
    <Row gap="sm">
      <Spinner />
      <Text color="textSecondary">Waiting for response...</Text>
    </Row>
  );
}
