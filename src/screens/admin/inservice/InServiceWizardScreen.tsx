/*
 * Leads a reader through a document's sections, then its PDF if it has one, and ends with an
 * attestation that is signed and submitted. The screen loads the document and remembers which
 * version the reader began with. It hands both to a wizard keyed by version, which owns the
 * current step and everything entered. The signing step holds none of that itself: it reports
 * changes upward, and the wizard merges them and submits them together with the version on
 * display. When a newer version arrives midway, the wizard starts over with a notice as its first
 * step.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import { useState } from 'react';

import {
  inserviceDetail,
  submitProviderSignature,
  type InserviceDetail,
  type InserviceSection,
} from '@/api/inservices';
import { Button } from '@/components/basics/Button';
import { Column, Row } from '@/components/basics/Box';
import { Card } from '@/components/basics/Card';
import { Icon, type IconName } from '@/components/basics/Icon';
import { IconText } from '@/components/basics/IconText';
import { IconDisc } from '@/components/basics/IconDisc';
import { Section } from '@/components/basics/SectionTitle';
import { Text } from '@/components/basics/Text';
import { TextButton } from '@/components/basics/TextButton';
import { TouchableChoice } from '@/components/basics/TouchableChoice';
import { signaturePad } from '@/components/editors/pickers';
import { usePicker } from '@/components/editors/usePicker';
import { ChipSelect } from '@/components/fields/ChipSelect';
import { useSave } from '@/components/forms/useSave';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { SignatureBox } from '@/components/signature/SignatureBox';
import { EmptyState } from '@/components/states/EmptyState';
import { NotLoaded } from '@/components/states/NotLoaded';
import { Remark } from '@/components/states/Remark';
import { StepPanel } from '@/components/steps/StepPanel';
import { StepsScreen } from '@/components/steps/StepsScreen';
import { useLoaded } from '@/contexts/data/useLoaded';
import { useAuth } from '@/contexts/session/AuthProvider';
import type { ScreenProps } from '@/lib/navigation/routes';
import { attempt } from '@/services/attempt';
import { openOver } from '@/services/openOver';
import { spacing } from '@/theme/tokens';

import type { AdminRoutes } from '../routes';
import { certificationsFor, parseChecklistItems } from './wizard';

/** Leads through a document, which the reader then signs. */
export function InServiceWizardScreen({ route, navigation }: ScreenProps<AdminRoutes, 'InServiceWizard'>) {
  const loaded = useLoaded(inserviceDetail(route.params.inserviceSlug));
  const { data, failed } = loaded;
  const version = data?.inservice.version;
  // The version first seen on this screen, which never changes once set. If the reader began with
  // version 2 and version 3 loads, begunWith stays 2, the key turns to 3, and the fresh wizard
  // gets isReplaced as true.
  const [begunWith, setBegunWith] = useState(version);
  // Covers a document that wasn't loaded at the first render. Setting state during render makes
  // React render again at once, and the undefined check lets this happen only once, which prevents
  // a loop. Without it, begunWith would stay undefined and a first reading would be announced as a
  // new version.
  if (version !== undefined && begunWith === undefined) setBegunWith(version);
  if (data) {
    // A new version starts at its beginning, as the reader may only have read the old one.
    return (
      <Wizard key={version} document={data} isReplaced={version !== begunWith} onDone={navigation.goBack} />
    );
  }
  // Reached while loading, after a failure and when there is no such document. Null data counts as
  // an answer, so the title stops saying "Loading..." for null but not for undefined.
  return (
    <Screen
      header={
        <ScreenHeader
          title={failed || data === null ? 'In-Service' : 'Loading...'}
          onBack={navigation.goBack}
        />
      }
    >
      <NotLoaded
        {...loaded}
        empty={
          <EmptyState
            icon="document-outline"
            title="This document isn't available"
            message="It may have been replaced. Current documents are under Reference."
          />
        }
      />
    </Screen>
  );
}

/**
 * Everything the reader enters on the signing step. It is kept as one object so that it can be
 * saved as one draft and submitted as a whole.
 */
interface Attestation {
  isAttested: boolean;
  level: string;
  signature: string;
}

interface WizardProps {
  document: InserviceDetail;
  /** Whether this version has replaced one that the reader had begun. */
  isReplaced: boolean;
  onDone: () => void;
}

/**
 * Its state belongs to one version: the key set by the screen discards step and entries when the
 * version changes, while loading the same version again keeps them.
 */
function Wizard({ document: { inservice, sections }, isReplaced, onDone }: WizardProps) {
  const { user, userProfile } = useAuth();
  // Gives the choices and the one to start with. A role of "Nurse" yields EMT, Paramedic and Nurse
  // with Nurse preselected, and "Lead Paramedic" yields just the usual two with Paramedic
  // preselected.
  const levels = certificationsFor(userProfile?.role ?? '');
  // An index into the steps array built below, whose length depends on the document.
  const [step, setStep] = useState(0);
  // The level starts out preselected, but the attestation and the signature must come from the
  // reader or from a kept draft.
  const [entered, setEntered] = useState<Attestation>({
    isAttested: false,
    level: levels.preselected,
    signature: '',
  });
  // Sends the id and version of the document on display, so the completion is recorded against the
  // text the reader was shown. The draft covers only what was entered and not the step, so a
  // reader who comes back begins again at the first step.
  const { save, isSending } = useSave(
    () =>
      submitProviderSignature(user!.chatUserId!, {
        inserviceId: inservice.id,
        version: inservice.version,
        providerName: userProfile?.fullName.trim() ?? '',
        certificationLevel: entered.level,
        signatureData: entered.signature,
      }),
    {
      entry: [entered, setEntered],
      // A signature that was kept for one version must not sign another.
      draftKey: `in-service ${inservice.id} ${inservice.version}`,
      failureTitle: 'Error',
      failureMessage: 'Failed to submit. Please try again.',
      success: () => ['Success', 'Your in-service completion has been recorded.'],
      then: onDone,
    },
  );

  // Order matters here: the notice must come first, because a new wizard starts at step 0, and
  // signing must come last, because isLast swaps Next for the submit button. A replaced document
  // with four sections and a PDF has 1 + 4 + 1 + 1 = 7 steps, numbered 0 to 6; the same document
  // read for the first time has 6.
  const steps = [
    ...(isReplaced ? [<NewVersionStep key="new" />] : []),
    ...sections.map((section) => <SectionStep key={section.id} section={section} />),
    ...(inservice.pdfUrl ? [<PdfStep key="pdf" url={inservice.pdfUrl} />] : []),
    <SignStep
      key="sign"
      title={inservice.title}
      version={inservice.version}
      name={userProfile?.fullName}
      levels={levels.all}
      entered={entered}
      onChange={(changes) => setEntered((held) => ({ ...held, ...changes }))}
    />,
  ];
  const isLast = step === steps.length - 1;
  // Holds the first unmet requirement as a sentence, or false when there is none. With the box
  // checked and a level chosen but no signature, it is "Please sign in the signature box." The
  // order follows the fields from top to bottom, so the reader is sent to the highest gap first.
  const missing =
    (!entered.isAttested && 'Check the attestation box first.') ||
    (!entered.level && 'Select your certification level.') ||
    (!entered.signature && 'Please sign in the signature box.');
  // One title is needed per step, so the document's title is repeated for each. Next has no
  // condition, which means a reader can move on without opening the PDF.
  return (
    <StepsScreen
      titles={steps.map(() => inservice.title)}
      step={step}
      onStep={setStep}
      isBusy={isSending}
      footer={() =>
        isLast ? (
          <Button
            icon="checkmark-done"
            label="Submit Completion"
            busy={isSending}
            missing={missing}
            onPress={() => void save()}
          />
        ) : (
          <Button label="Next" onPress={() => setStep(step + 1)} />
        )
      }
    >
      {steps}
    </StepsScreen>
  );
}

function NewVersionStep() {
  return (
    <StepPanel>
      <Remark isStrong icon="document-text-outline" color="alert">
        There is a new version of this document. Please read it from the beginning, then sign it.
      </Remark>
    </StepPanel>
  );
}

/**
 * The content is plain text with one item per line. Blank lines and leading bullets are dropped,
 * so "☐ Check pulse", an empty line and "- Call for help" become two items, "Check pulse" and
 * "Call for help".
 */
function SectionStep({ section: { title, icon, keyPoint, content } }: { section: InserviceSection }) {
  // The icon's name comes with the document's data, so it may be absent or unknown to Ionicons.
  // Checking it against the glyph map is what justifies the cast; otherwise a list icon is shown.
  const glyph = icon && icon in Ionicons.glyphMap ? (icon as IconName) : 'list-outline';
  // Items are keyed by position because they are bare strings, and two lines of a checklist may
  // read the same.
  return (
    <StepPanel>
      <Row gap={12}>
        <IconDisc icon={glyph} size={48} color="accent" />
        <Text fill size="title" weight="bold" heading={2}>
          {title}
        </Text>
      </Row>
      {keyPoint && (
        <Card isRow border="alert" gap="md">
          <Icon name="alert-circle" size={24} color="alert" />
          <Text fill weight="semiBold">
            {keyPoint}
          </Text>
        </Card>
      )}
      <Column gap="md">
        {parseChecklistItems(content).map((item, index) => (
          <Row key={index} gap={12} align="start">
            <Icon name="checkmark-circle-outline" color="success" />
            <Text fill>{item}</Text>
          </Row>
        ))}
      </Column>
    </StepPanel>
  );
}

/**
 * Opening can fail on the device, so it goes through attempt, which reports the failure under the
 * given title and leaves the wizard on this step.
 */
function PdfStep({ url }: { url: string }) {
  return (
    <StepPanel>
      <Section
        title="Full Document"
        hint="View the original in-service document as a PDF. This is the official reference material for this training."
      >
        <Button
          kind="secondary"
          icon="document-text-outline"
          label="Open Full PDF Document"
          onPress={() => void attempt(() => openOver(url), { failureTitle: 'Could not open' })}
        />
        <Text size="note" color="textSecondary" align="center">
          Opens in your browser. Return here when done to continue to the signature step.
        </Text>
      </Section>
    </StepPanel>
  );
}

interface SignStepProps {
  title: string;
  version: string;
  name: string | undefined;
  levels: string[];
  entered: Attestation;
  /**
   * Takes only the fields that changed. The wizard merges them into the latest state through an
   * updater function, so a signature that comes back from the pad doesn't undo a box checked or a
   * level chosen in the meantime.
   */
  onChange: (changes: Partial<Attestation>) => void;
}

function SignStep({ title, version, name, levels, entered, onChange }: SignStepProps) {
  // All three values come from the wizard, so this step can be redrawn or left without losing
  // them.
  const { isAttested, level, signature } = entered;
  // A signature pad that was opened for an older version must not sign this one.
  const sign = usePicker(signaturePad, `signature ${version}`, (data) => onChange({ signature: data }));
  // Clear is offered only while there is a signature. Using it empties the field, and the submit
  // button then names the signature as missing again.
  return (
    <StepPanel>
      <Text size="title" weight="bold" heading={2}>
        Attestation & Signature
      </Text>
      {name && (
        <IconText icon="person-outline" weight="semiBold">
          {name}
        </IconText>
      )}
      <TouchableChoice
        isChosen={isAttested}
        accessibilityRole="checkbox"
        color="success"
        onPress={() => onChange({ isAttested: !isAttested })}
        style={{ padding: spacing.md }}
      >
        <Row gap={12} align="start">
          <Icon
            name={isAttested ? 'checkbox' : 'square-outline'}
            size={24}
            color={isAttested ? 'success' : 'iconSecondary'}
          />
          <Text fill>
            {`I attest that I have reviewed and understand "${title}" and have had the opportunity to ask questions.`}
          </Text>
        </Row>
      </TouchableChoice>
      <ChipSelect
        isKept
        label="Certification Level"
        options={levels}
        value={level}
        onChange={(chosen) => onChange({ level: chosen })}
      />
      <Section
        title="Provider Signature"
        action={
          signature !== '' && (
            <TextButton
              label="Clear"
              color="destructive"
              accessibilityLabel="Clear signature"
              onPress={() => onChange({ signature: '' })}
            />
          )
        }
      >
        <SignatureBox
          label="Provider Signature"
          signature={signature}
          onPress={() => sign({ title: 'Provider Signature' })}
        />
      </Section>
    </StepPanel>
  );
}
