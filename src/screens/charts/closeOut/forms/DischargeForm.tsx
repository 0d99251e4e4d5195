/*
 * Renders the discharge fields: a date and time, an allergy answer and a summary of collected
 * signatures. Time and allergy edits flow up through change as partial patches, with the allergy
 * answer translated to and from the vocabulary of the shared picker. Signatures are only read
 * here; a row whose signature is missing hands control to onNavigateToActions instead of
 * collecting it in place.
 */
import type { Allergies } from '@/api/charts/rules/allergies';
import { Row } from '@/components/basics/Box';
import { Icon } from '@/components/basics/Icon';
import { Text } from '@/components/basics/Text';
import { Touchable } from '@/components/basics/Touchable';
import { useColor } from '@/components/basics/useColor';
import { FieldFrame } from '@/components/fields/FieldFrame';
import { tint } from '@/theme/tint';
import { radii, spacing } from '@/theme/tokens';
import { AllergyChoices } from '@/screens/charts/entry/AllergyChoices';
import { Remark } from '@/components/states/Remark';

import { DispositionDateTimeField } from '../DispositionDateTimeField';
import type { DispositionFormProps } from './formProps';

/** For a patient who was treated and goes back to the event, or home. */
export function DischargeForm(props: DispositionFormProps) {
  const { entry, change, eventTimeZone, now } = props;
  return (
    <>
      <DispositionDateTimeField
        valueUtc={entry.at}
        timeZone={eventTimeZone}
        now={now}
        dateLabel="Discharge Date"
        timeLabel="Discharge Time"
        timeModalTitle="Set Discharge Time"
        onChange={(at) => change({ at })}
      />
      <AllergiesField {...entry.allergies} onChange={(allergies) => change({ allergies })} />
      <CollectedSignatures {...props} />
    </>
  );
}

/**
 * Adapts the chart's allergy answer to AllergyChoices, which says 'nkda' where the chart says
 * 'none' and takes an empty string where the chart holds null. Both directions must stay in step:
 * 'none' goes in as 'nkda' and returns as 'none', null goes in as '' and returns as null, and
 * other answers pass through unchanged. Answer and list are sent up together, so one change
 * replaces the whole allergies value.
 */
function AllergiesField({
  answer,
  list,
  onChange,
}: Allergies & { onChange: (allergies: Allergies) => void }) {
  return (
    <FieldFrame label="Allergies">
      <AllergyChoices
        allergyStatus={answer === 'none' ? 'nkda' : (answer ?? '')}
        allergies={list}
        onChange={({ allergyStatus, allergies }) =>
          onChange({ answer: allergyStatus === 'nkda' ? 'none' : allergyStatus || null, list: allergies })
        }
      />
    </FieldFrame>
  );
}

function CollectedSignatures({ signatures, onNavigateToActions }: DispositionFormProps) {
  // A refusal counts as much as a signature for the patient, so a record with refusedToSign set
  // and no signatureData still satisfies the row. With no signatures at all, some() gives false
  // and the row shows as missing.
  const hasPatients = signatures.some(
    ({ sigType, refusedToSign, signatureData }) => sigType === 'patient' && (refusedToSign || signatureData),
  );
  // Unlike the patient check, this one ignores refusedToSign: a witness row needs actual
  // signatureData.
  const hasWitness = signatures.some(({ sigType, signatureData }) => sigType === 'witness' && signatureData);
  return (
    <FieldFrame label="Signatures (optional)">
      <SignatureRow label="Patient Signature" satisfied={hasPatients} onFix={onNavigateToActions} />
      <SignatureRow label="Witness Signature" satisfied={hasWitness} onFix={onNavigateToActions} />
      {hasPatients && hasWitness && (
        <Remark icon="checkmark-done" color="success">
          All signatures collected
        </Remark>
      )}
    </FieldFrame>
  );
}

interface SignatureRowProps {
  label: string;
  /**
   * When true, the row is disabled, so onFix can be reached only while the signature is missing.
   */
  satisfied: boolean;
  /** Leads to where the missing signature is collected. */
  onFix: () => void;
}

function SignatureRow({ label, satisfied, onFix }: SignatureRowProps) {
  const color = satisfied ? 'success' : 'error';
  // Icon and Text take the colour by name, but the border needs the resolved value to pass to
  // tint, so both forms are kept.
  const line = useColor(color);
  return (
    <Touchable
      disabled={satisfied}
      disabledOpacity={1}
      accessibilityLabel={satisfied ? `${label}: collected` : `${label}: missing. Collect`}
      onPress={onFix}
      style={{
        minHeight: 56,
        paddingHorizontal: spacing.md,
        paddingVertical: spacing.sm,
        borderWidth: 1,
        borderRadius: radii.md,
        borderColor: tint(line, '60'),
      }}
    >
      <Row gap="sm">
        <Icon name={satisfied ? 'checkmark-circle' : 'close-circle'} size={24} color={color} />
        <Text fill weight="medium" color={color}>
          {label}
        </Text>
        {!satisfied && (
          <Text weight="semiBold" color={color}>
            Collect →
          </Text>
        )}
      </Row>
    </Touchable>
  );
}
