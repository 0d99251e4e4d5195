/*
 * Lets the user pick a dose from preset cards or type one, and sends it back as text through
 * `dosagePicker`. The preset and the typed text are held apart, and the typed text wins as long as
 * it isn't null; the large number, the cards and the Confirm button all follow from the two.
 * Changing the unit clears both. The answer is a bare number in the unit the screen was given, or
 * a number and a unit in any other.
 */
import { useState } from 'react';

import { doseUnits } from '@/api/charts/rules/doses';
import { Column, Row } from '@/components/basics/Box';
import { Button } from '@/components/basics/Button';
import { Card } from '@/components/basics/Card';
import { SectionTitle } from '@/components/basics/SectionTitle';
import { Text } from '@/components/basics/Text';
import { TouchableChoice } from '@/components/basics/TouchableChoice';
import { answer } from '@/components/editors/usePicker';
import { ChipSelect } from '@/components/fields/ChipSelect';
import { TextField } from '@/components/fields/TextField';
import { useLeaveGuard } from '@/components/forms/useLeaveGuard';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import type { ScreenProps } from '@/lib/navigation/routes';
import { useAfterTyping } from '@/lib/state/useAfterTyping';
import { readDecimal } from '@/lib/text/decimals';
import { colors, spacing } from '@/theme/tokens';

import type { ChartRoutes } from '../routes';
import { dosagePicker } from './dosagePicker';

/**
 * The result is filed under this key, so Confirm goes back without an answer if the key isn't made
 * of word characters alone.
 */
const FIELD_KEY = /^\w+$/;

/** Chooses one of the usual doses, or takes another one. */
export function DosagePickerScreen({ route, navigation }: ScreenProps<ChartRoutes, 'DosagePicker'>) {
  const { title, currentDose = '', unit = '', presets, fieldKey } = route.params;
  const units = doseUnits(unit);
  // A dose in another unit than `unit` names its own, such as "0.5 mg". So does the result.
  const [heldDose = '', heldUnit = unit] = currentDose.split(' ');
  // Starts with the dose already entered, even if no preset equals it; then it shows in large type
  // with no card marked.
  const [selected, setSelected] = useState(heldDose);
  /** The text in the field for another dose; null while that isn't used. */
  const [typed, setTyped] = useState<string | null>(null);
  const [chosenUnit, setChosenUnit] = useState(heldUnit);
  // Presets are numbers in `unit`, so they are hidden while another unit is chosen.
  const doses = chosenUnit === unit ? readPresets(presets) : [];
  const dose = typed === null ? selected : doseText(typed);
  // Typed text that gives no dose still counts as entered, so it is guarded too. With "abc",
  // `dose` is empty and `entered` is "abc".
  const entered = dose || typed;
  // Only a difference from what the screen opened with needs guarding: choosing the held dose in
  // the held unit again leaves nothing to lose, nor does an empty field.
  const leave = useLeaveGuard(Boolean(entered) && (entered !== heldDose || chosenUnit !== heldUnit));

  // The typed text has to go back to null, or it would still outrank the preset.
  function choose(preset: string) {
    setTyped(null);
    setSelected(preset);
  }

  const confirm = useAfterTyping(() => {
    if (!FIELD_KEY.test(fieldKey)) return leave(navigation.goBack);
    // With "mcg" as `unit`, 50 goes back as "50", but 0.5 in "mg" as "0.5 mg". The receiver splits
    // at the space.
    const value = chosenUnit === unit ? dose : `${dose} ${chosenUnit}`;
    leave(() => answer(navigation, dosagePicker, fieldKey, value));
  });

  return (
    <Screen
      header={<ScreenHeader title={title || 'Select Dose'} onBack={navigation.goBack} />}
      footer={
        <Button label="Confirm" missing={!dose && 'Choose a dose, or enter a number.'} onPress={confirm} />
      }
    >
      <Card align="center" gap="xs" pad="lg">
        <Text
          weight="bold"
          align="center"
          color={dose ? 'textPrimary' : 'textQuiet'}
          aria-live="polite"
          style={{ fontSize: 56, lineHeight: 68 }}
        >
          {dose || '--'}
        </Text>
        {unit !== '' && (
          <Text size="hero" weight="semiBold" color="textSecondary" aria-live="polite">
            {chosenUnit}
          </Text>
        )}
        {units.length > 1 && (
          <ChipSelect
            options={units}
            value={chosenUnit}
            isKept
            onChange={(other) => {
              // The same number would be another dose in the new unit.
              setChosenUnit(other);
              // With both emptied, `dose` is empty and Confirm asks for a dose again.
              setSelected('');
              setTyped(null);
            }}
          />
        )}
      </Card>
      {doses.length > 0 && (
        <Column gap="sm">
          <SectionTitle title="COMMON DOSES" />
          <Row wrap gap="sm" role="radiogroup">
            {doses.map((preset) => (
              <DoseCard
                key={preset}
                dose={preset}
                unit={unit}
                isChosen={typed === null && preset === selected}
                onPress={() => choose(preset)}
              />
            ))}
          </Row>
        </Column>
      )}
      <Column gap="sm">
        <SectionTitle title="CUSTOM DOSE" />
        <CustomDose text={typed} unit={chosenUnit} onChange={setTyped} />
      </Column>
    </Screen>
  );
}

/** Reads a JSON list of doses. Empty if the text isn't one. */
function readPresets(json = ''): string[] {
  // Without presets the empty default makes `JSON.parse` throw, which ends in the empty list as
  // well. Entries are trimmed before duplicates are dropped, since each serves as a React key: [1,
  // " 2 ", 2, ""] becomes "1" and "2".
  try {
    const list: unknown = JSON.parse(json);
    return Array.isArray(list) ? [...new Set(list.map((dose) => String(dose).trim()).filter(Boolean))] : [];
  } catch {
    return [];
  }
}

/** Doses are written as "0.5" and not ".5", and as "1" and not "1.0", which are easily read as 5 and 10. */
function doseText(typed: string): string {
  // Zero is treated like no number: both give an empty text, which can't be confirmed as a dose.
  const dose = readDecimal(typed);
  return dose ? String(dose) : '';
}

interface DoseCardProps {
  dose: string;
  unit: string;
  isChosen: boolean;
  onPress: () => void;
}

/**
 * The label joins number and unit so that a screen reader reads them as one, such as "50 mcg".
 */
function DoseCard({ dose, unit, isChosen, onPress }: DoseCardProps) {
  const ink = isChosen ? colors.hvRed : 'textPrimary';
  return (
    <TouchableChoice
      accessibilityLabel={`${dose} ${unit}`.trim()}
      isChosen={isChosen}
      background="card"
      onPress={onPress}
      style={{ flexGrow: 1, flexBasis: '45%', minHeight: 84, alignItems: 'center', padding: spacing.sm }}
    >
      <Text size="hero" weight="bold" color={ink}>
        {dose}
      </Text>
      {unit !== '' && <Text color={isChosen ? colors.hvRed : 'textSecondary'}>{unit}</Text>}
    </TouchableChoice>
  );
}

interface CustomDoseProps {
  text: string | null;
  unit: string;
  onChange: (text: string) => void;
}

/**
 * A null `text` means that the presets count. Focusing the field turns it into an empty text,
 * which unmarks the chosen card and shows "--" until something is typed or a card is tapped.
 * Focusing it again leaves the typed text alone.
 */
function CustomDose({ text, unit, onChange }: CustomDoseProps) {
  const isOpen = text !== null;
  return (
    <Row
      gap="sm"
      padX="md"
      background="inputBackground"
      border={isOpen ? 'textPrimary' : 'inputBorder'}
      radius="md"
      style={{ minHeight: 64 }}
    >
      <TextField
        accessibilityLabel="Custom dose"
        placeholder="Enter custom dose..."
        inputMode="decimal"
        selectTextOnFocus
        value={text ?? ''}
        onFocus={() => !isOpen && onChange('')}
        onChangeText={onChange}
        style={{
          flex: 1,
          minWidth: 0,
          minHeight: 56,
          fontSize: 20,
          outlineStyle: 'solid',
          outlineWidth: 0,
        }}
      />
      <Text size="title" weight="semiBold" color="textSecondary">
        {unit}
      </Text>
    </Row>
  );
}
