/*
 * Collects a signature, or a patient's refusal to give one, and stores it for a chart. One entry
 * object holds what was typed, drawn or refused, and it is also what the draft keeps. From the
 * entry, the signature on file and the legal text for the chart's disposition, each render works
 * out the fields that a save would send. The signature pad is a separate screen whose result comes
 * back through a picker callback. A signature travels with the text it was given under, so a later
 * change of disposition can't put other words above it.
 */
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
import { FormFields } from '@/components/forms/FormFields';
import { useSave } from '@/components/forms/useSave';
import { SheetButtons } from '@/components/overlays/ReviewSheet';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { Notice } from '@/components/states/Notice';
import { SignatureBox } from '@/components/signature/SignatureBox';
import { ChartProvider, useChart } from '@/contexts/charts/ChartProvider';
import { useAuth } from '@/contexts/session/AuthProvider';
import type { ScreenProps } from '@/lib/navigation/routes';
import { ask } from '@/services/ask';

import { MissingChart } from '../MissingChart';
import { entryKey } from '../entry/draftKeys';
import type { ChartRoutes } from '../routes';

import { ConsentLabel } from './ConsentLabel';
import { RefusalPanel } from './RefusalPanel';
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
  // The key holds both the chart and the kind of signature, so a change of either mounts a new
  // form. Without it, the entry of one signer would stay in state for the next.
  return (
    <ChartProvider chartId={params.chartId}>
      <SignatureCaptureForm key={`${params.chartId} ${params.sigType}`} {...params} />
    </ChartProvider>
  );
}

interface Signed {
  data: string;
  /** The text that the signer agreed to. */
  statement: string | null;
}

/**
 * What the user has entered so far. It is kept as a draft, so it holds only plain values and none
 * that can be worked out from the chart.
 */
interface SignatureEntry {
  /** A provider signs for a witness who isn't there. */
  isInLieu: boolean;
  /**
   * Used for a witness only. When the provider signs in lieu, the provider's own name is sent
   * instead, whatever this holds.
   */
  name: string;
  relation: string;
  /** Undefined while the signature on file counts, if there is one; null if it doesn't. */
  drawn?: Signed | null;
  /** Why the patient won't sign; null while they may. */
  refusal: string | null;
}

function SignatureCaptureForm({ chartId, sigType, ...existing }: Params) {
  const navigation = useNavigation();
  const { user } = useAuth();
  const { chart, isCompleted, refresh } = useChart();
  // Follows the chart, so the text can change while the form is open, for example when the chart
  // loads or its disposition is edited.
  const statement = statementFor(sigType, chart?.disposition ?? null);
  const onFile = useSignatureOnFile(existing.existingSignatureData, statement);

  // `drawn` is left out, so the signature on file counts at first. A stored relation of "provider"
  // opens a witness form in lieu, and the prefilled name is then not the one that is sent.
  const [entry, setEntry] = useState((): SignatureEntry => ({
    isInLieu: sigType === 'witness' && existing.existingSignerRelation === 'provider',
    name: existing.existingSignerName ?? '',
    relation: existing.existingSignerRelation ?? '',
    refusal: null,
  }));
  const { isInLieu, name, relation, drawn, refusal } = entry;
  // Merges into the latest state rather than the rendered one, so two changes in a row don't undo
  // each other.
  const change = (changes: Partial<SignatureEntry>) => setEntry((held) => ({ ...held, ...changes }));
  // Tests for undefined, not for a missing value: after Clear, `drawn` is null and must stay that
  // way, or the signature on file would come back.
  const held = drawn === undefined ? onFile : drawn;
  const fields = fieldsOf(entry, { sigType, held, statement, provider: user?.firstName || 'Provider' });

  /** Asks before the signature on file gets another name. */
  async function mayRename(): Promise<boolean> {
    // The question is needed only if an old signature would be stored under a new name. A new
    // drawing, no earlier name, no name now or the same name passes at once. A refusal has no
    // signer name, so it passes too.
    const before = existing.existingSignerName;
    const now = fields.signerName;
    if (drawn || !before || !now || now === before) return true;
    const question = `${before} gave this signature. Is ${now} the same person?`;
    return ask('Whose signature is this?', question, { yes: 'Same person' });
  }

  const { save, isSending, leave } = useSave(
    async (id) => {
      // Nothing is stored without either a refusal or a signature. The disabled save button checks
      // the same, but only for the signature form.
      if (refusal === null && !held) return false;
      await addSignature(chartId, fields, id);
      // The signature is stored even if the chart can't be loaded again, so nothing waits for the chart.
      void refresh();
    },
    {
      check: mayRename,
      // A draft keeps the signature, so that nobody has to sign again after the phone has closed the app.
      entry: [
        entry,
        setEntry,
        // The signature arrived after its form was opened again. An empty form would ask for it once more.
        () => {
          // The entry on this form is already stored by then, so the form closes as it does after
          // its own save.
          leave(() => navigation.goBack());
        },
      ],
      draftKey: entryKey('signature', chartId, sigType),
      mustWait: isCompleted,
      ...(refusal === null
        ? { explain: () => ({ title: 'Error', message: 'Failed to save signature. Please try again.' }) }
        : { failureTitle: 'Could not save refusal' }),
      then: () => navigation.goBack(),
    },
  );

  // The text that was on screen when the pad was opened. It is a ref because the signature comes
  // back later, when `statement` may already be another text.
  const openedUnder = useRef(statement);
  const pickSignature = usePicker(signaturePad, 'signature', (data) =>
    change({ drawn: { data, statement: openedUnder.current } }),
  );

  const title = isInLieu ? 'Provider Signature' : SIGNATURE_TITLES[sigType];

  function sign() {
    // Must be set before the pad opens, as the picker's callback reads it when the signature
    // returns.
    openedUnder.current = statement;
    pickSignature({
      title: onFile ? `Re-sign: ${title}` : title,
      legalText: statement,
      isOthers: !isInLieu,
    });
  }

  /** The provider and the witness each give their own name and signature, so switching clears both. */
  const switchSigner = () => change({ isInLieu: !isInLieu, name: '', relation: '', drawn: null });

  const header = (
    <ScreenHeader title={title} subtitle={chart?.patientRecord} onBack={() => navigation.goBack()} />
  );
  // Stands after all hooks, since React needs the same hooks on each render. The entry stays in
  // state, so it shows again if the chart is re-opened.
  if (!chart || isCompleted) {
    return (
      <Screen header={header}>
        {isCompleted ? (
          <Notice
            icon="lock-closed-outline"
            title="This chart is completed"
            message={
              drawn || refusal !== null
                ? 'What you entered here was not saved. It is on this phone: re-open the chart to save it.'
                : 'Re-open it to collect a signature.'
            }
          />
        ) : (
          <MissingChart />
        )}
      </Screen>
    );
  }
  // An empty string is a refusal without a reason yet, so a plain truth test would close the panel
  // at once. Cancel sets null, which brings the signature form back.
  if (refusal !== null) {
    return (
      <Screen header={header}>
        <RefusalPanel
          reason={refusal}
          onChangeReason={(reason) => change({ refusal: reason })}
          isSaving={isSending}
          onCancel={() => change({ refusal: null })}
          onConfirm={() => void save()}
        />
      </Screen>
    );
  }
  return (
    <Screen
      header={header}
      footer={
        <SheetButtons
          label={onFile ? 'Update Signature' : 'Save Signature'}
          acting={isSending}
          disabled={!held}
          onPress={() => void save()}
          onCancel={() => navigation.goBack()}
        />
      }
    >
      <FormFields isSaving={isSending}>
        {sigType === 'witness' && (
          <WitnessFields
            isInLieu={isInLieu}
            providerName={user?.firstName || 'you'}
            onSwitch={switchSigner}
            name={name}
            onName={(typed) => change({ name: typed })}
            relation={relation}
            onRelation={(typed) => change({ relation: typed })}
          />
        )}
        {/* A drawn signature shows the text that was signed, as the disposition may have changed since. */}
        <Text color="textSecondary">{drawn?.statement ?? statement}</Text>
        <Column gap="sm">
          <Row justify="between" style={{ minHeight: 44 }}>
            <Column fill>
              <ConsentLabel text={onFile && held === onFile ? 'Current Signature on File' : title} />
            </Column>
            {held && <TextButton label="Clear" color="error" onPress={() => change({ drawn: null })} />}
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
            onPress={() => change({ refusal: '' })}
          />
        )}
      </FormFields>
    </Screen>
  );
}

/**
 * Only the patient's text depends on the disposition. A refusal of care gets the refusal text, and
 * other dispositions get the consent text.
 */
function statementFor(sigType: Params['sigType'], disposition: string | null): string {
  if (sigType === 'witness') return SIGNATURE_LEGAL_TEXT.witness;
  if (sigType === 'discharge') return SIGNATURE_LEGAL_TEXT.discharge;
  if (sigType === 'suture_release') return SIGNATURE_LEGAL_TEXT.suture;
  return isRefusal(disposition) ? SIGNATURE_LEGAL_TEXT.patientRefusal : SIGNATURE_LEGAL_TEXT.patientConsent;
}

/** The signature on file. One that was given under another statement doesn't count. */
function useSignatureOnFile(data: string | undefined, statement: string): Signed | null {
  const { signatures } = useChart();
  if (!data) return null;
  // Takes the latest row with the same drawing, as a signature may be stored again under another
  // name. No matching row, or one without a statement, gives null.
  const signedUnder = signatures.findLast(({ signatureData }) => signatureData === data)?.statement ?? null;
  // A signature whose statement is unknown still counts. One given for consent is dropped once the
  // chart asks for the refusal text, so the patient has to sign anew.
  return signedUnder && signedUnder !== statement ? null : { data, statement: signedUnder };
}

interface Signing {
  sigType: Params['sigType'];
  held: Signed | null;
  statement: string;
  provider: string;
}

function fieldsOf(
  { isInLieu, name, relation, refusal }: SignatureEntry,
  { sigType, held, statement, provider }: Signing,
): SignatureFields {
  // A refusal wins over any drawing still held, and no signature data is sent with it. A reason of
  // blanks only becomes null.
  if (refusal !== null) {
    return { sigType, refusedToSign: true, refusedToSignReason: refusal.trim() || null, statement };
  }
  // For a patient, discharge or suture release signature this is false, and spreading false adds
  // no fields.
  const signer = isInLieu
    ? { signerName: provider, signerRelation: 'provider' }
    : sigType === 'witness' && { signerName: name || null, signerRelation: relation || null };
  // Sends the text that the signer saw, not the current one. If that isn't known, it sends null
  // rather than claim a text.
  return { sigType, signatureData: held?.data, statement: held?.statement ?? null, ...signer };
}
