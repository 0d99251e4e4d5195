import { useNavigation } from '@react-navigation/native';
import { useRef, useState } from 'react';

import { isRefusal } from '@/api/charts/rules/dispositions';
import { SIGNATURE_LEGAL_TEXT } from '@/api/charts/rules/signatureTexts';
import { addSignature, type SignatureFields } from '@/api/charts/signatures';
import { Column, Row } from '@/components/basics/Box';
import { Button } from '@/components/basics/Button';
import { Text } from '@/components/basics/Text';
import { TextButton } from '@/components/basics/TextButton';
import { signaturePad } from '@/components/editors/pickers';
import { usePicker } from '@/components/editors/usePicker';
import { useDraft } from '@/components/forms/useDraft';
import { useLeaveGuard } from '@/components/forms/useLeaveGuard';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { ErrorState } from '@/components/states/ErrorState';
import { LoadingState } from '@/components/states/LoadingState';
import { Notice } from '@/components/states/Notice';
import { ChartProvider, useChart } from '@/contexts/charts/ChartProvider';
import { useAuth } from '@/contexts/session/AuthProvider';
import type { ScreenProps } from '@/lib/navigation/routes';
import { randomUuid } from '@/lib/randomUuid';
import { explainError, messageOf } from '@/lib/text/errorText';
import { showAlert } from '@/services/alert';

import type { ChartRoutes } from '../routes';

import { ConsentLabel } from './ConsentLabel';
import { RefusalPanel } from './RefusalPanel';
import { SignatureBox } from './SignatureBox';
import { WitnessFields } from './WitnessFields';

type Params = ChartRoutes['SignatureCapture'];

export const SIGNATURE_TITLES = {
  patient: 'Patient Signature',
  witness: 'Witness Signature',
  discharge: 'Discharge Signature',
  suture_release: 'Suture Release',
} as const;

/** Collects one signature for a chart. Signing again adds another. */
export function SignatureCaptureScreen({ route: { params } }: ScreenProps<ChartRoutes, 'SignatureCapture'>) {
  return (
    <ChartProvider chartId={params.chartId}>
      <SignatureCaptureForm key={`${params.chartId} ${params.sigType}`} {...params} />
    </ChartProvider>
  );
}

interface Signed {
  data: string;
  /** What it was signed under. */
  statement: string | null;
}

function SignatureCaptureForm({ chartId, sigType, ...existing }: Params) {
  const navigation = useNavigation();
  const { user } = useAuth();
  const { chart, isLoading, isCompleted, isRefreshing, refresh } = useChart();
  const statement = statementFor(sigType, chart?.disposition ?? null);
  const onFile = useSignatureOnFile(existing.existingSignatureData, statement);

  const [isInLieu, setInLieu] = useState(
    sigType === 'witness' && existing.existingSignerRelation === 'provider',
  );
  const [name, setName] = useState(existing.existingSignerName ?? '');
  const [relation, setRelation] = useState(existing.existingSignerRelation ?? '');
  /** Undefined: still what is on file. */
  const [drawn, setDrawn] = useState<Signed | null>();
  /** Why the patient won't sign; null while they may. */
  const [refusal, setRefusal] = useState<string | null>(null);
  const [isSaving, setSaving] = useState(false);
  const idOf = useIdOfRecord();

  const hasChanges =
    Boolean(drawn || refusal) ||
    name !== (existing.existingSignerName ?? '') ||
    relation !== (existing.existingSignerRelation ?? '');
  // Nobody is asked to sign again because the phone ended the app.
  const settleDraft = useDraft(
    `signature:${chartId}:${sigType}`,
    hasChanges ? { isInLieu, name, relation, drawn, refusal } : null,
    (draft) => {
      if (!draft) return;
      setInLieu(draft.isInLieu);
      setName(draft.name);
      setRelation(draft.relation);
      setDrawn(draft.drawn);
      setRefusal(draft.refusal);
    },
  );
  const leave = useLeaveGuard(hasChanges, { onDiscard: settleDraft });

  const openedUnder = useRef(statement);
  const pickSignature = usePicker(signaturePad, 'signature', (data) =>
    setDrawn({ data, statement: openedUnder.current }),
  );

  const title = isInLieu ? 'Provider Signature' : SIGNATURE_TITLES[sigType];
  const held = drawn === undefined ? onFile : drawn;

  function sign() {
    openedUnder.current = statement;
    pickSignature({
      title: onFile ? `Re-sign: ${title}` : title,
      legalText: statement,
      isOthers: !isInLieu,
    });
  }

  /** Whoever signs in the other's place gives a name and a signature of their own. */
  function switchSigner() {
    setInLieu(!isInLieu);
    setName('');
    setRelation('');
    setDrawn(null);
  }

  async function store(fields: SignatureFields, tellFailure: (error: unknown) => void) {
    setSaving(true);
    try {
      await addSignature(chartId, fields, idOf(fields));
      settleDraft();
      // It is stored, whether or not the chart can be read again.
      void refresh().catch(() => {});
      leave(() => navigation.goBack());
    } catch (error) {
      tellFailure(error);
    } finally {
      setSaving(false);
    }
  }

  function save() {
    if (!held) return;
    const signer = isInLieu
      ? { signerName: user?.firstName || 'Provider', signerRelation: 'provider' }
      : sigType === 'witness' && { signerName: name || null, signerRelation: relation || null };
    const fields = { sigType, signatureData: held.data, statement: held.statement, ...signer };
    return store(fields, (error) => {
      console.warn('[SignatureCapture] save error:', messageOf(error));
      showAlert('Error', 'Failed to save signature. Please try again.');
    });
  }

  function saveRefusal() {
    const fields = { sigType, refusedToSign: true, refusedToSignReason: refusal?.trim() || null, statement };
    return store(fields, (error) => {
      console.warn('[SignatureCapture] refusal save error:', messageOf(error));
      showAlert('Could not save refusal', explainError(error, 'Please try again.'));
    });
  }

  const header = (
    <ScreenHeader centered title={title} subtitle={chart?.patientRecord} onBack={() => navigation.goBack()} />
  );
  if (!chart || isCompleted) {
    return (
      <Screen header={header}>
        {isLoading ? (
          <LoadingState />
        ) : isCompleted ? (
          <Notice
            icon="lock-closed-outline"
            title="This chart is completed"
            message="Open it again to collect a signature."
          />
        ) : (
          <ErrorState retrying={isRefreshing} onRetry={() => void refresh().catch(() => {})} />
        )}
      </Screen>
    );
  }
  if (refusal !== null) {
    return (
      <Screen header={header}>
        <RefusalPanel
          reason={refusal}
          onChangeReason={setRefusal}
          isSaving={isSaving}
          onCancel={() => setRefusal(null)}
          onConfirm={() => void saveRefusal()}
        />
      </Screen>
    );
  }
  return (
    <Screen
      header={header}
      footer={
        <Row gap="sm">
          <Column fill>
            <Button kind="secondary" label="Cancel" onPress={() => navigation.goBack()} />
          </Column>
          <Column fill>
            <Button
              label={onFile ? 'Update Signature' : 'Save Signature'}
              busy={isSaving}
              disabled={!held}
              onPress={() => void save()}
            />
          </Column>
        </Row>
      }
    >
      {sigType === 'witness' && (
        <WitnessFields
          isInLieu={isInLieu}
          providerName={user?.firstName || 'you'}
          onSwitch={switchSigner}
          name={name}
          onName={setName}
          relation={relation}
          onRelation={setRelation}
        />
      )}
      <Text color="textSecondary">{statement}</Text>
      <Column gap="sm">
        <Row justify="between" style={{ minHeight: 44 }}>
          <Column fill>
            <ConsentLabel text={onFile && held === onFile ? 'Current Signature on File' : title} />
          </Column>
          {held && <TextButton label="Clear" color="error" onPress={() => setDrawn(null)} />}
        </Row>
        <SignatureBox label={title} signature={held?.data ?? null} onPress={sign} />
        {onFile && held && (
          <Text size="note" color="textQuiet" align="center">
            Tap signature above to re-sign
          </Text>
        )}
      </Column>
      {sigType === 'patient' && (
        <Button
          kind="plain"
          icon="close-circle-outline"
          label="Patient refused to sign"
          onPress={() => setRefusal('')}
        />
      )}
    </Screen>
  );
}

function statementFor(sigType: Params['sigType'], disposition: string | null): string {
  if (sigType === 'witness') return SIGNATURE_LEGAL_TEXT.witness;
  if (sigType === 'discharge') return SIGNATURE_LEGAL_TEXT.discharge;
  if (sigType === 'suture_release') return SIGNATURE_LEGAL_TEXT.suture;
  return isRefusal(disposition) ? SIGNATURE_LEGAL_TEXT.patientRefusal : SIGNATURE_LEGAL_TEXT.patientConsent;
}

/** The signature that is there already, unless it was given under another statement: it says nothing about this one. */
function useSignatureOnFile(data: string | undefined, statement: string): Signed | null {
  const { signatures } = useChart();
  if (!data) return null;
  const signedUnder = signatures.findLast(({ signatureData }) => signatureData === data)?.statement ?? null;
  return signedUnder && signedUnder !== statement ? null : { data, statement: signedUnder };
}

/** The same record sent again keeps its id, so it stays one; after a change it is another. */
function useIdOfRecord() {
  const last = useRef({ content: '', id: '' });
  return (fields: SignatureFields) => {
    const content = JSON.stringify(fields);
    if (last.current.content !== content) last.current = { content, id: randomUuid() };
    return last.current.id;
  };
}
