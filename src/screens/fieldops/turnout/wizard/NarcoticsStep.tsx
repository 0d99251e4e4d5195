/*
 * Shows a kit that the person already holds as a fixed row, or else offers a switch to issue one
 * and, once that is on, asks for a witness. It keeps no state: the switch reports to `onUpdate`,
 * the witness fields to `onWitness`, and the new values come back as props.
 */
import type { TurnoutFormData } from '@/api/turnout/equipment';
import type { CrewTurnout } from '@/api/turnout/turnouts';
import { Section } from '@/components/basics/SectionTitle';
import { RowGroup } from '@/components/lists/RowGroup';
import { ListRow } from '@/components/lists/ListRow';
import { SwitchRow } from '@/components/lists/SwitchRow';
import type { LegacyUserId } from '@/lib/ids';

import { WitnessFields, type Witness } from '../WitnessFields';

interface NarcoticsStepProps {
  held: CrewTurnout | null | undefined;
  isGiven: boolean;
  witness: Witness | null;
  onUpdate: (changes: Pick<TurnoutFormData, 'narcoticsKit'>) => void;
  onWitness: (witness: Witness | null) => void;
  /** The people who give and get the kit, and so can't be its witness. */
  excludeIds: readonly LegacyUserId[];
}

export function NarcoticsStep({
  held,
  isGiven,
  witness,
  onUpdate,
  onWitness,
  excludeIds,
}: NarcoticsStepProps) {
  // Comes first, so that a kit on the record has no switch here and can't be taken off it from
  // this step.
  if (held?.narcoticsKit) {
    return (
      <Section title="Narcotics Kit" hint="To return an issued kit, use “Return” with a witness.">
        <RowGroup>
          <ListRow
            icon="flask-outline"
            iconColor="alert"
            title="Narcotics Kit"
            subtitle={held.narcoticsWitnessName ? `Witness: ${held.narcoticsWitnessName}` : undefined}
            value="Issued"
          />
        </RowGroup>
      </Section>
    );
  }
  return (
    <>
      <Section
        title="Narcotics Kit"
        hint="ALS providers only. Narcotics issuance requires witness verification via QR scan and signature."
      >
        <RowGroup>
          <SwitchRow
            icon="flask-outline"
            iconColor="alert"
            title="Issue Narcotics Kit"
            value={isGiven}
            onValueChange={(narcoticsKit) => {
              // Switching off also drops the witness, so a kit switched on again needs a new one.
              // Both calls run in one press, which works because the form builds each change on
              // the state before it.
              onUpdate({ narcoticsKit });
              if (!narcoticsKit) onWitness(null);
            }}
          />
        </RowGroup>
      </Section>
      {isGiven && (
        <WitnessFields
          title="Witness Verification"
          signatureTitle="Witness Signature"
          fieldKey="narcoticsSignature"
          witness={witness}
          onChange={onWitness}
          excludeIds={excludeIds}
        />
      )}
    </>
  );
}
