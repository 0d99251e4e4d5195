import { useNavigation } from '@react-navigation/native';

import type { NativeChart } from '@/api/charts/chart';
import {
  hasPatientAnswered,
  hasSutures,
  latestSignature,
  needsNoSignatures,
} from '@/api/charts/rules/completion';
import type { SignatureType } from '@/api/charts/signatures';
import { RowGroup } from '@/components/lists/RowGroup';
import { useChart } from '@/contexts/charts/ChartProvider';

import { ActionRow } from './ActionRow';

/** Who has signed, and who still has to. */
export function SignatureRows({ chart }: { chart: NativeChart }) {
  const { signatures, treatments, isCompleted } = useChart();
  const { navigate } = useNavigation();
  const isExempt = needsNoSignatures(chart);
  const isProvidersOwn = latestSignature(signatures, 'witness')?.signerRelation === 'provider';

  const isSigned = (sigType: SignatureType) => latestSignature(signatures, sigType) !== undefined;
  const hasRefusedToSign =
    hasPatientAnswered(chart, signatures) && latestSignature(signatures, 'patient')?.refusedToSign;
  const hasOnlyConsented = !isExempt && isSigned('patient') && !hasPatientAnswered(chart, signatures);

  function openSignatureCapture(sigType: SignatureType) {
    const existing = latestSignature(signatures, sigType);
    navigate('SignatureCapture', {
      chartId: chart.id,
      sigType,
      existingSignatureData: existing?.signatureData ?? undefined,
      existingSignerName: existing?.signerName ?? undefined,
      existingSignerRelation: existing?.signerRelation ?? undefined,
    });
  }
  function rowOf(sigType: SignatureType, missing: string, isDone = isSigned(sigType)) {
    return {
      subtitle: isDone ? 'Signature on file' : missing,
      isDone,
      isNeeded: !isDone && (!isExempt || sigType === 'suture_release'),
      disabled: isCompleted,
      onPress: () => openSignatureCapture(sigType),
    };
  }

  return (
    <RowGroup title="Signatures">
      {hasSutures(treatments) && (
        <ActionRow
          icon="bandage-outline"
          title="Suture Signature"
          {...rowOf('suture_release', 'Collect patient signature for suture release')}
        />
      )}
      <ActionRow
        icon="create-outline"
        title="Patient Signature"
        {...(hasOnlyConsented
          ? rowOf('patient', 'The patient signed a consent — collect the signature for the refusal', false)
          : rowOf('patient', 'Collect patient consent signature'))}
        {...(hasRefusedToSign && { subtitle: 'Patient refused to sign' })}
      />
      <ActionRow
        icon="people-outline"
        title={isProvidersOwn ? 'Provider Signature' : 'Witness Signature'}
        {...rowOf('witness', 'Collect witness signature with name and relationship')}
        {...(isProvidersOwn && { subtitle: 'Provider signed in lieu of witness' })}
      />
    </RowGroup>
  );
}
