import { recordGuardianVerbalConsent } from '@/api/charts/guardians';
import { fetchOwnProfileId } from '@/api/ownProfile';
import { SIGNATURE_LEGAL_TEXT } from '@/api/charts/rules/signatureTexts';
import { Column } from '@/components/basics/Box';
import { Button } from '@/components/basics/Button';
import { TextButton } from '@/components/basics/TextButton';
import { signaturePad } from '@/components/editors/pickers';
import { usePicker } from '@/components/editors/usePicker';
import { FramedTextField } from '@/components/fields/TextField';
import { FormFields } from '@/components/forms/FormFields';
import { useForm } from '@/components/forms/useForm';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { ChartProvider, useChart } from '@/contexts/charts/ChartProvider';
import type { ScreenProps } from '@/lib/navigation/routes';
import { Remark } from '@/components/states/Remark';
import { SignatureBox } from '@/components/signature/SignatureBox';

import { entryKey } from '../entry/draftKeys';
import type { ChartRoutes } from '../routes';

import { ConsentLabel } from './ConsentLabel';
import { RelationshipChips } from './RelationshipChips';
import { YesNoToggle } from './YesNoToggle';

const SIGNATURE_FIELD = 'guardianProviderSignature';

interface SpokenAnswer {
  name: string;
  relationship: string;
  mayTreat: boolean | null;
  mayTransport: boolean | null;
  custody: string;
  notes: string;
  signature: string | null;
}

/** Nobody is named until something is entered. */
type Entered = Omit<SpokenAnswer, 'name' | 'relationship'> & {
  name: string | null;
  relationship: string | null;
};

/** Records what a guardian has said, for example on the phone. */
export function GuardianManualCompleteScreen(props: ScreenProps<ChartRoutes, 'GuardianManualComplete'>) {
  return (
    <ChartProvider chartId={props.route.params.chartId}>
      <SpokenAnswerForm {...props} />
    </ChartProvider>
  );
}

function SpokenAnswerForm({ route, navigation }: ScreenProps<ChartRoutes, 'GuardianManualComplete'>) {
  const { chartId, authId = null, prefilledGuardianName = '', prefilledRelationship = '' } = route.params;
  const { chart, isCompleted } = useChart();
  const answerIn = (entered: Entered): SpokenAnswer => ({
    ...entered,
    name: entered.name ?? prefilledGuardianName,
    relationship: entered.relationship ?? prefilledRelationship,
  });
  const form = useForm<Entered>(
    {
      name: null,
      relationship: null,
      mayTreat: null,
      mayTransport: null,
      custody: '',
      notes: '',
      signature: null,
    },
    async (_, values, newId) =>
      recordGuardianVerbalConsent({
        chartId,
        authId,
        newId,
        recordedByProfileId: await fetchOwnProfileId(),
        ...toConsent(answerIn(values)),
      }),
    {
      draftKey: entryKey('guardian', chartId, 'answer'),
      isNew: true,
      mustWait: isCompleted,
      failureTitle: 'Could not save',
      then: () => navigation.goBack(),
    },
  );
  const answer = answerIn(form.values!);
  const { name, relationship, mayTreat, mayTransport, custody, notes, signature } = answer;
  // The phone also keeps whose answers these are: another guardian may be asked before they are sent.
  const change = (changes: Partial<SpokenAnswer>) => form.change({ name, relationship, ...changes });
  const pickSignature = usePicker(signaturePad, SIGNATURE_FIELD, (drawn) => change({ signature: drawn }));

  const sign = () =>
    pickSignature({
      title: 'Provider Witness Signature',
      legalText: SIGNATURE_LEGAL_TEXT.guardianVerbal,
      outputFormat: 'png',
    });

  return (
    <Screen
      header={
        <ScreenHeader
          title="Record Verbal Consent"
          subtitle={chart?.patientRecord}
          onBack={() => navigation.goBack()}
        />
      }
      footer={
        <Button
          label="Record Verbal Consent"
          busy={form.isSaving}
          missing={!isComplete(answer) && 'Answer every question, and sign as the witness.'}
          onPress={() => void form.save()}
        />
      }
    >
      <Remark icon="information-circle" color="iconSecondary">
        Use this when the guardian gave consent verbally (e.g., over the phone) but couldn&apos;t complete the
        web form. You sign as the witness recording the consent.
      </Remark>
      <FormFields isSaving={form.isSaving} gap="md">
        <Column gap="sm">
          <ConsentLabel text="Guardian Name" />
          <FramedTextField
            accessibilityLabel="Guardian Name"
            placeholder="Full name"
            value={name}
            onChangeText={(value) => change({ name: value })}
            autoCapitalize="words"
            autoCorrect={false}
            style={{ minHeight: 56 }}
          />
        </Column>
        <RelationshipChips
          value={relationship}
          onChange={(value) => change({ relationship: value })}
          color="accent"
        />
        <Column gap="sm">
          <ConsentLabel text="Authorize Treatment?" />
          <YesNoToggle
            label="Authorize Treatment?"
            value={mayTreat}
            onChange={(value) => change({ mayTreat: value })}
          />
        </Column>
        <Column gap="sm">
          <ConsentLabel text="Authorize Transport?" />
          <YesNoToggle
            label="Authorize Transport?"
            value={mayTransport}
            onChange={(value) => change({ mayTransport: value })}
          />
        </Column>
        {mayTransport === false && (
          <Column gap="sm">
            <ConsentLabel text="Custody Contact" hint="Name and contact info of the adult taking custody." />
            <FramedTextField
              accessibilityLabel="Custody Contact"
              placeholder="e.g. Jane Doe, mother, 555-123-4567"
              value={custody}
              onChangeText={(value) => change({ custody: value })}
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
            onChangeText={(value) => change({ notes: value })}
            multiline
            style={{ minHeight: 96 }}
          />
        </Column>
        <Column gap="sm">
          <ConsentLabel
            text="Provider Signature"
            hint="Sign as the witness who recorded the verbal consent."
          />
          <SignatureBox label="Provider Signature" signature={signature} onPress={sign} />
          {signature !== null && (
            <TextButton label="Clear signature" color="error" onPress={() => change({ signature: null })} />
          )}
        </Column>
      </FormFields>
    </Screen>
  );
}

function isComplete({
  name,
  relationship,
  mayTreat,
  mayTransport,
  custody,
  signature,
}: SpokenAnswer): boolean {
  return (
    name.trim() !== '' &&
    relationship !== '' &&
    mayTreat !== null &&
    mayTransport !== null &&
    (mayTransport || custody.trim() !== '') &&
    signature !== null
  );
}

function toConsent({ name, relationship, mayTreat, mayTransport, custody, notes, signature }: SpokenAnswer) {
  return {
    guardianName: name.trim(),
    guardianRelationship: relationship,
    authorizeTreatment: mayTreat,
    authorizeTransport: mayTransport,
    custodyContact: mayTransport ? null : custody.trim(),
    notes: notes.trim() || undefined,
    providerSignatureDataUrl: signature!,
  };
}
