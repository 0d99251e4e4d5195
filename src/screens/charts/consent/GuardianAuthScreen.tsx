import { useState } from 'react';

import type { GuardianAuthorization } from '@/api/charts/guardians';
import { Row } from '@/components/basics/Box';
import { Icon } from '@/components/basics/Icon';
import { Text } from '@/components/basics/Text';
import { useEditedField, usePendingResult } from '@/components/editors/useEditedField';
import { useDraft } from '@/components/forms/useDraft';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { ErrorState } from '@/components/states/ErrorState';
import { LoadingState } from '@/components/states/LoadingState';
import { Notice } from '@/components/states/Notice';
import { ChartProvider, useChart } from '@/contexts/charts/ChartProvider';
import type { ScreenProps } from '@/lib/navigation/routes';

import type { ChartRoutes } from '../routes';

import { GuardianAnswer } from './GuardianAnswer';
import { GuardianForm } from './GuardianForm';
import { guardianInfoResult } from './guardianInfoResult';
import { GuardianWaiting } from './GuardianWaiting';
import { LinkExpired } from './LinkExpired';
import { OverrideOnFile } from './OverrideOnFile';
import { useGuardianRequest, type Guardian } from './useGuardianRequest';

/** Asks a minor's guardian for their consent, and shows the answer. */
export function GuardianAuthScreen(props: ScreenProps<ChartRoutes, 'GuardianAuth'>) {
  return (
    <ChartProvider chartId={props.route.params.chartId}>
      <GuardianAuth {...props} />
    </ChartProvider>
  );
}

function GuardianAuth({ route, navigation }: ScreenProps<ChartRoutes, 'GuardianAuth'>) {
  const { chartId, patientName } = route.params;
  const { isCompleted } = useChart();
  const request = useGuardianRequest(chartId, patientName);
  const { record, step } = request;
  const [typed, setTyped] = useState<Partial<Guardian>>({});
  const settleDraft = useDraft(`guardian-request:${chartId}`, typed, setTyped);
  const guardian = { ...storedGuardian(record), ...typed };

  const change = (changes: Partial<Guardian>) => setTyped((before) => ({ ...before, ...changes }));
  useEditedField('guardianName', (name) => change({ name }));
  useEditedField('guardianPhone', (phone) => change({ phone }));
  usePendingResult(guardianInfoResult, ({ guardianName: name, guardianPhone: phone }) =>
    change({ name, phone }),
  );

  async function startOver() {
    change(guardian);
    await request.startOver();
  }
  async function ask(send: (guardian: Guardian) => Promise<boolean>) {
    if (await send(guardian)) settleDraft();
  }

  const recordVerbally = () =>
    navigation.navigate('GuardianManualComplete', {
      chartId,
      authId: step === 'waiting' && record ? record.id : null,
      prefilledGuardianName: guardian.name || undefined,
      prefilledRelationship: guardian.relationship || undefined,
    });
  const override = () => navigation.navigate('GuardianOverride', { chartId });
  const close = () => navigation.goBack();

  function content() {
    if (request.task) return <LoadingState label={request.task} />;
    if (request.failed) return <ErrorState retrying={request.isRefreshing} onRetry={request.refresh} />;
    if (request.data === undefined) return <LoadingState />;
    if (isCompleted && (!record || ['form', 'expired'].includes(step))) {
      return (
        <Notice
          icon="lock-closed-outline"
          title="This chart is completed"
          message="Re-open it to ask the guardian."
        />
      );
    }
    if (!record || step === 'form') {
      return (
        <GuardianForm
          guardian={guardian}
          onRelationship={(relationship) => change({ relationship })}
          onEdit={() =>
            navigation.navigate('GuardianInfo', {
              chartId,
              guardianName: guardian.name || undefined,
              guardianPhone: guardian.phone || undefined,
            })
          }
          onSendText={() => void ask(request.sendText)}
          onShowCode={() => void ask(request.showCode)}
          onVerbal={recordVerbally}
          onOverride={override}
        />
      );
    }
    const again = () => void startOver();
    switch (step) {
      case 'waiting':
        return (
          <GuardianWaiting
            request={record}
            onStartOver={again}
            onVerbal={recordVerbally}
            onOverride={override}
          />
        );
      case 'expired':
        return <LinkExpired onStartOver={again} onOverride={override} />;
      case 'waived':
        return <OverrideOnFile waiver={record} onStartOver={again} onDone={close} />;
      case 'completed':
        return <GuardianAnswer answer={record} onStartOver={again} onDone={close} />;
    }
  }

  return (
    <Screen header={<ScreenHeader title="Minor Authorization" onBack={close} />} oldSince={request.oldSince}>
      {patientName && <PatientBanner name={patientName} />}
      {content()}
    </Screen>
  );
}

/** The guardian named in the record that counts. A request that failed or was withdrawn may have named the wrong person. */
function storedGuardian(record: GuardianAuthorization | null): Guardian {
  const isKept = record && !['sms_failed', 'withdrawn'].includes(record.status);
  return {
    name: (isKept && record.guardianName) || '',
    phone: (isKept && record.guardianPhone) || '',
    relationship: (isKept && record.guardianRelationship) || '',
  };
}

function PatientBanner({ name }: { name: string }) {
  return (
    <Row gap="sm" background="surface" radius="md" padX="md" padY="sm" style={{ minHeight: 52 }}>
      <Icon name="person" color="iconSecondary" />
      <Text fill size="action" weight="semiBold">
        {name}
      </Text>
    </Row>
  );
}
