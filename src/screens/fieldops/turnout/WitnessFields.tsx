import { useState } from 'react';

import { SIGNATURE_LEGAL_TEXT } from '@/api/charts/rules/signatureTexts';
import type { SignedWitness } from '@/api/turnout/turnouts';
import { Row } from '@/components/basics/Box';
import { Button } from '@/components/basics/Button';
import { Card } from '@/components/basics/Card';
import { Icon } from '@/components/basics/Icon';
import { IconText } from '@/components/basics/IconText';
import { Section, SectionTitle } from '@/components/basics/SectionTitle';
import { Text } from '@/components/basics/Text';
import { TextButton } from '@/components/basics/TextButton';
import { TextRoom } from '@/components/basics/TextRoom';
import { signaturePad } from '@/components/editors/pickers';
import { usePicker } from '@/components/editors/usePicker';
import { SignatureBox } from '@/components/signature/SignatureBox';
import type { LegacyUserId } from '@/lib/ids';

import { WitnessScanner } from './WitnessScanner';

/** A witness of a handover. An empty signature is still missing. */
export interface Witness extends SignedWitness {
  name: string;
  /** When the witness showed their ID. */
  seenAt: number;
}

const STAYS_MS = 15 * 60 * 1000;

/** The witness, unless they showed their ID too long ago: last night's witness hasn't seen this kit go out. */
export const stillThere = (witness: Witness | null): Witness | null =>
  witness && Math.abs(Date.now() - witness.seenAt) < STAYS_MS ? witness : null;

/** The witness for the server. Fails if they showed their ID too long ago, as before the phone lay aside. */
export function signedNow(witness: Witness | null): SignedWitness | undefined {
  if (witness && !stillThere(witness)) {
    throw new Error('The witness signed a while ago. Tap “Change” and have them show their ID again.');
  }
  return witness ?? undefined;
}

/** What is missing before a kit may change hands. */
export function missingOf(witness: Witness | null): string | false {
  if (!witness) return 'A verified witness is required to hand over a narcotics kit.';
  return !witness.signature && 'The witness must provide a signature.';
}

interface WitnessFieldsProps {
  title: string;
  signatureTitle: string;
  fieldKey: string;
  witness: Witness | null;
  onChange: (witness: Witness) => void;
  /** The people who give and get the kit, and so can't be its witness. */
  excludeIds: readonly LegacyUserId[];
}

/** Who watches a narcotics kit change hands, and signs for it. */
export function WitnessFields({
  title,
  signatureTitle,
  fieldKey,
  witness,
  onChange,
  excludeIds,
}: WitnessFieldsProps) {
  const [isScanning, setScanning] = useState(false);
  const pickSignature = usePicker(
    signaturePad,
    fieldKey,
    (signature) => witness && onChange({ ...witness, signature }),
  );
  const sign = () =>
    pickSignature({ title: signatureTitle, legalText: SIGNATURE_LEGAL_TEXT.narcotics, isOthers: true });

  return (
    <Section title={title}>
      {witness ? (
        <>
          <Card isRow>
            <Icon name="checkmark-circle" size={28} color="success" />
            <Row fill wrap gap="sm">
              <TextRoom least={100}>
                <Text weight="semiBold">{witness.name}</Text>
                <Text size="label" color="success">
                  Verified
                </Text>
              </TextRoom>
              <TextButton label="Change" onPress={() => setScanning(true)} />
            </Row>
          </Card>
          <SectionTitle
            title={signatureTitle}
            action={
              witness.signature !== '' && (
                <TextButton
                  label="Clear"
                  color="error"
                  onPress={() => onChange({ ...witness, signature: '' })}
                />
              )
            }
          />
          <SignatureBox label={signatureTitle} signature={witness.signature} onPress={sign} />
          {witness.signature !== '' && (
            <IconText icon="checkmark-circle" size="label" color="success">
              Signed
            </IconText>
          )}
        </>
      ) : (
        <Button icon="qr-code-outline" label="Scan Witness ID" onPress={() => setScanning(true)} />
      )}
      <WitnessScanner
        visible={isScanning}
        excludeIds={excludeIds}
        onClose={() => setScanning(false)}
        onWitnessVerified={({ userId, fullName }) => {
          setScanning(false);
          // Another witness must sign again, and so must one who showed their ID too long ago.
          if (userId !== witness?.id || !stillThere(witness))
            onChange({ id: userId, name: fullName, signature: '', seenAt: Date.now() });
        }}
      />
    </Section>
  );
}
