import { useEffect, useState } from 'react';

import {
  filterMedications,
  loadMedicationsFromDB,
  typicalDose,
  type Medication,
} from '@/api/charts/medications';
import { Badge } from '@/components/basics/Badge';

import { Column, Row } from '../basics/Box';
import { Divider } from '../basics/Divider';
import { Text } from '../basics/Text';
import { Touchable } from '../basics/Touchable';
import { FormField } from '../fields/FormField';

interface MedAutocompleteProps {
  /** The text to start with. */
  value: string;
  onSelect: (medication: Medication) => void;
  /** Called with every text that is typed: the medicine needn't be in the catalog. */
  onChange?: (text: string) => void;
  allowedTypes?: readonly Medication['type'][];
  placeholder?: string;
  label?: string;
}

/** A field for a medicine's name, which suggests medicines from the catalog. */
export function MedAutocomplete({
  value,
  onSelect,
  onChange,
  allowedTypes,
  placeholder = 'Search medications...',
  label,
}: MedAutocompleteProps) {
  const [text, setText] = useState(value);
  const [isOpen, setOpen] = useState(false);
  const matches = isOpen ? filterMedications(text, allowedTypes) : [];
  useMedications();

  function type(typed: string) {
    setText(typed);
    setOpen(typed !== '');
    onChange?.(typed);
  }

  function choose(medication: Medication) {
    setText(medication.name);
    setOpen(false);
    onSelect(medication);
  }

  return (
    <Column gap="sm">
      <FormField
        label={label ?? placeholder}
        hidesLabel={!label}
        placeholder={placeholder}
        autoCapitalize="none"
        autoCorrect={false}
        value={text}
        onChangeText={type}
      />
      {matches.length > 0 && (
        <Column background="surface" border radius="md" style={LIST}>
          {matches.map((medication, index) => (
            <Column key={`${medication.name} ${medication.type}`}>
              {index > 0 && <Divider />}
              <Match medication={medication} onPress={() => choose(medication)} />
            </Column>
          ))}
        </Column>
      )}
    </Column>
  );
}

const LIST = { overflow: 'hidden' } as const;

/** Draws the calling component again once the firm's own medicine catalog has been loaded. */
export function useMedications(): void {
  const [, redraw] = useState(0);
  useEffect(() => {
    let isShown = true;
    void loadMedicationsFromDB().then(() => isShown && redraw(1));
    return () => {
      isShown = false;
    };
  }, []);
}

function Match({ medication, onPress }: { medication: Medication; onPress: () => void }) {
  const typical = typicalDose(medication);
  return (
    <Touchable onPress={onPress} style={{ minHeight: 56, padding: 12 }}>
      <Row gap="sm">
        <Column fill gap={2}>
          <Text weight="medium">{medication.name}</Text>
          {typical && (
            <Text size="note" color="textSecondary">
              {typical}
            </Text>
          )}
        </Column>
        <Badge
          label={medication.type.toUpperCase()}
          tone={medication.type === 'als' ? '#F5A623' : '#3ECF8E'}
        />
      </Row>
    </Touchable>
  );
}
