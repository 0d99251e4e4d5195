/*
 * Shows which signatures are on file, when they were given and by whom, and opens the capture
 * screen for them. The latest signature of a type decides its row, and one helper turns it, the
 * row's texts and a kept draft into the row's props. The patient's row has a state in between: a
 * signature can exist that covers only consent, and then the refusal signature is still asked for.
 */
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

import { entriesOf } from '../../entry/draftKeys';
import { useKeptDrafts } from '../../entry/useKeptDrafts';
import { useMomentOf } from '../../entry/useMomentOf';

import { ActionRow } from './ActionRow';
import { notSaved } from './notSaved';

/**
 * What a row leaves out is filled in by `rowOf`, which then calls it done as soon as a signature
 * of its type exists.
 */
interface SignatureTexts {
  missing: string;
  onFile?: string;
  /** Who signed, or why the patient didn't. */
  details?: (string | false | null | undefined)[];
  isDone?: boolean;
}

/** Who has signed, and who hasn't yet. */
export function SignatureRows({ chart }: { chart: NativeChart }) {
  const { signatures, treatments, isCompleted } = useChart();
  const { navigate } = useNavigation();
  const momentOf = useMomentOf();
  const draftsOf = entriesOf('signature', chart.id);
  const { kept } = useKeptDrafts(draftsOf);
  const isExempt = needsNoSignatures(chart);
  const witness = latestSignature(signatures, 'witness');
  // A provider can sign in place of a witness. The row then changes its title and text, and leaves
  // the relation out of the details because the text already tells it.
  const isProvidersOwn = witness?.signerRelation === 'provider';

  const isSigned = (sigType: SignatureType) => latestSignature(signatures, sigType) !== undefined;
  const patients = latestSignature(signatures, 'patient');
  // The refusal to sign is told only if the patient's answer counts for the chart as it stands
  // now.
  const hasRefusedToSign = hasPatientAnswered(chart, signatures) && patients?.refusedToSign;
  // True if the patient's signature is on file but doesn't count as their answer. An exempt chart
  // is left out, so its row stays done instead of asking for another signature.
  const hasOnlyConsented = !isExempt && isSigned('patient') && !hasPatientAnswered(chart, signatures);

  function openSignatureCapture(sigType: SignatureType) {
    // The capture screen gets the earlier signature and its signer, if there is one. `??
    // undefined` turns a null into a parameter that is simply absent.
    const existing = latestSignature(signatures, sigType);
    navigate('SignatureCapture', {
      chartId: chart.id,
      sigType,
      existingSignatureData: existing?.signatureData ?? undefined,
      existingSignerName: existing?.signerName ?? undefined,
      existingSignerRelation: existing?.signerRelation ?? undefined,
    });
  }
  function rowOf(
    sigType: SignatureType,
    { missing, onFile = 'Signature on file', details = [], isDone = isSigned(sigType) }: SignatureTexts,
  ) {
    const signedAt = latestSignature(signatures, sigType)?.signedAt;
    // Missing parts are dropped before joining. A witness with a name but no relation gives "time
    // · name", without a dangling separator.
    const given = [signedAt && momentOf(signedAt), ...details].filter(Boolean).join(' · ');
    // An exemption waives the patient's and the witness's signature, but a suture release stays
    // needed until it is signed. The draft notice is spread last, so its props win over the ones
    // above.
    return {
      subtitle: isDone ? `${onFile}: ${given}` : missing,
      isDone,
      isNeeded: !isDone && (!isExempt || sigType === 'suture_release'),
      disabled: isCompleted,
      // Without `onPress`, the signatures of a completed chart aren't dimmed like steps that can't be done any more.
      onPress: isCompleted && isDone ? undefined : () => openSignatureCapture(sigType),
      ...(kept.has(draftsOf + sigType) && notSaved(isCompleted)),
    };
  }

  // Passing `onFile: undefined` for an ordinary witness makes the default text of `rowOf` apply,
  // just as leaving it out does in the patient's row.
  return (
    <RowGroup title="Signatures">
      {hasSutures(treatments) && (
        <ActionRow
          icon="bandage-outline"
          title="Suture Signature"
          {...rowOf('suture_release', { missing: 'Collect patient signature for suture release' })}
        />
      )}
      <ActionRow
        icon="create-outline"
        title="Patient Signature"
        {...rowOf('patient', {
          missing: hasOnlyConsented
            ? 'Only consent is signed — collect the refusal signature'
            : 'Collect patient consent signature',
          ...(hasRefusedToSign && {
            onFile: 'Patient refused to sign',
            details: [patients?.refusedToSignReason],
          }),
          isDone: isSigned('patient') && !hasOnlyConsented,
        })}
      />
      <ActionRow
        icon="people-outline"
        title={isProvidersOwn ? 'Provider Signature' : 'Witness Signature'}
        {...rowOf('witness', {
          missing: 'Collect witness signature with name and relationship',
          onFile: isProvidersOwn ? 'Provider signed in lieu of witness' : undefined,
          details: [witness?.signerName, !isProvidersOwn && witness?.signerRelation],
        })}
      />
    </RowGroup>
  );
}
