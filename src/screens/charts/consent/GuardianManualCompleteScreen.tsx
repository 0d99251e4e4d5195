import { useState } from 'react';

import { recordGuardianVerbalConsent } from '../../../api/charts/guardians';
import { fetchOwnProfileId } from '../../../api/charts/ownProfile';
import { SIGNATURE_LEGAL_TEXT } from '../../../api/charts/rules/signatureTexts';
import { Column } from '../../../components/basics/Box';
import { Button } from '../../../components/basics/Button';
import { TextButton } from '../../../components/basics/TextButton';
import { signatureResult } from '../../../components/editors/signatureResult';
import { useEditedField } from '../../../components/editors/useEditedField';
import { FramedTextField } from '../../../components/fields/TextField';
import { useLeaveGuard } from '../../../components/forms/useLeaveGuard';
import { Screen } from '../../../components/screen/Screen';
import { ScreenHeader } from '../../../components/screen/ScreenHeader';
import type { ScreenProps } from '../../../lib/navigation/routes';
import { explainError, messageOf } from '../../../lib/text/errorText';
import { showAlert } from '../../../services/alert';
import type { ChartRoutes } from '../routes';

import { ConsentLabel } from './ConsentLabel';
import { ConsentNotice } from './ConsentNotice';
import { RelationshipChips } from './RelationshipChips';
import { SignatureBox } from './SignatureBox';
import { YesNoToggle } from './YesNoToggle';

const SIGNATURE_FIELD = 'guardianProviderSignature';

/** Records what a guardian has said, for example on the phone. */
export function GuardianManualCompleteScreen({
  route,
  navigation,
}: ScreenProps<ChartRoutes, 'GuardianManualComplete'>) {
  const { chartId, authId = null, prefilledGuardianName = '', prefilledRelationship = '' } = route.params;
  const [name, setName] = useState(prefilledGuardianName);
  const [relationship, setRelationship] = useState(prefilledRelationship);
  const [mayTreat, setMayTreat] = useState<boolean | null>(null);
  const [mayTransport, setMayTransport] = useState<boolean | null>(null);
  const [custody, setCustody] = useState('');
  const [notes, setNotes] = useState('');
  const [signature, setSignature] = useState<string | null>(null);
  const [isSaving, setSaving] = useState(false);
  useEditedField(SIGNATURE_FIELD, setSignature, signatureResult);

  const hasAnswers = mayTreat !== null || mayTransport !== null || signature !== null;
  const leave = useLeaveGuard(hasAnswers || Boolean(notes) || name !== prefilledGuardianName);
  const isComplete =
    name.trim() !== '' &&
    relationship !== '' &&
    mayTreat !== null &&
    (mayTransport || (mayTransport === false && custody.trim() !== '')) &&
    signature !== null;

  async function save() {
    if (!isComplete || isSaving) return;
    setSaving(true);
    try {
      await recordGuardianVerbalConsent({
        authId,
        chartId,
        guardianName: name.trim(),
        guardianRelationship: relationship,
        authorizeTreatment: mayTreat,
        authorizeTransport: mayTransport,
        custodyContact: mayTransport ? null : custody.trim(),
        notes: notes.trim() || undefined,
        providerSignatureDataUrl: signature,
        recordedByProfileId: await fetchOwnProfileId(),
      });
      leave(() => navigation.goBack());
    } catch (error) {
      console.warn('[GuardianManualComplete] submit failed:', messageOf(error));
      showAlert('Could not save', explainError(error, 'Please try again.'));
      setSaving(false);
    }
  }

  const sign = () =>
    navigation.navigate('SignatureScreen', {
      title: 'Provider Witness Signature',
      fieldKey: SIGNATURE_FIELD,
      legalText: SIGNATURE_LEGAL_TEXT.guardianVerbal,
      outputFormat: 'png',
    });

  return (
    <Screen
      header={<ScreenHeader centered title="Record Verbal Consent" onBack={() => navigation.goBack()} />}
      footer={
        <Button
          label="Record Verbal Consent"
          busy={isSaving}
          disabled={!isComplete}
          onPress={() => void save()}
        />
      }
    >
      <ConsentNotice
        icon="information-circle"
        color="iconSecondary"
        text="Use this when the guardian gave consent verbally (e.g., over the phone) but couldn't complete the web form. You sign as the witness recording the consent."
      />
      <Column gap="sm">
        <ConsentLabel text="Guardian Name" />
        <FramedTextField
          accessibilityLabel="Guardian Name"
          placeholder="Full name"
          value={name}
          onChangeText={setName}
          autoCapitalize="words"
          autoComplete="off"
          style={{ minHeight: 56 }}
        />
      </Column>
      <RelationshipChips value={relationship} onChange={setRelationship} color="accent" />
      <Column gap="sm">
        <ConsentLabel text="Authorize Treatment?" />
        <YesNoToggle label="Authorize Treatment?" value={mayTreat} onChange={setMayTreat} />
      </Column>
      <Column gap="sm">
        <ConsentLabel text="Authorize Transport?" />
        <YesNoToggle label="Authorize Transport?" value={mayTransport} onChange={setMayTransport} />
      </Column>
      {mayTransport === false && (
        <Column gap="sm">
          <ConsentLabel text="Custody Contact" hint="Name and contact info of the adult taking custody." />
          <FramedTextField
            accessibilityLabel="Custody Contact"
            placeholder="e.g. Jane Doe, mother, 555-123-4567"
            value={custody}
            onChangeText={setCustody}
            multiline
            style={{ minHeight: 72 }}
          />
        </Column>
      )}
      <Column gap="sm">
        <ConsentLabel text="Provider Notes (optional)" />
        <FramedTextField
          accessibilityLabel="Provider Notes (optional)"
          placeholder="e.g. Guardian called from work, lost the SMS link"
          value={notes}
          onChangeText={setNotes}
          multiline
          style={{ minHeight: 96 }}
        />
      </Column>
      <Column gap="sm">
        <ConsentLabel text="Provider Signature" hint="Sign as the witness who recorded the verbal consent." />
        <SignatureBox label="Provider Signature" signature={signature} onPress={sign} />
        {signature !== null && (
          <TextButton label="Clear signature" color="error" onPress={() => setSignature(null)} />
        )}
      </Column>
    </Screen>
  );
}
