/*
 * Shows a modal search through the medicines and reports the one that is tapped. The typed text
 * lives in the inner component and filters the list anew on each render, so there is no search
 * button and no separate list of results to keep in step. The chosen medicine goes to the caller
 * as a whole object, not just as a name.
 */
import { useState } from 'react';

import { filterMedications, typicalDose, type Medication } from '@/api/charts/medications';
import { Badge } from '@/components/basics/Badge';
import { Column, Row } from '@/components/basics/Box';
import { Text } from '@/components/basics/Text';
import { Touchable } from '@/components/basics/Touchable';
import { SearchField } from '@/components/fields/SearchField';
import { RowGroup } from '@/components/lists/RowGroup';
import { SheetModal } from '@/components/overlays/SheetModal';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { EmptyState } from '@/components/states/EmptyState';
import { colors, spacing } from '@/theme/tokens';

interface MedicationSearchProps {
  visible: boolean;
  /**
   * Choosing doesn't close the modal. The caller has to set `visible` to false, as
   * `MedicationSection` does at the start of its `choose`.
   */
  onChoose: (medication: Medication) => void;
  onClose: () => void;
}

export function MedicationSearch({ visible, onClose, ...search }: MedicationSearchProps) {
  return (
    <SheetModal visible={visible} onRequestClose={onClose}>
      <Search onClose={onClose} {...search} />
    </SheetModal>
  );
}

/**
 * Kept apart from the modal so that the field and its text belong to the modal's content.
 */
function Search({ onChoose, onClose }: Omit<MedicationSearchProps, 'visible'>) {
  const [text, setText] = useState('');
  // `MedicationSection` looks a medicine up by name with the same 'als'. The two should stay
  // alike, or a medicine chosen here might not be found there. Names are also the keys of the
  // rows, so they must differ within the matches.
  const matches = filterMedications(text, ['als']);
  return (
    <Screen header={<ScreenHeader title="Search Medications" onClose={onClose} />}>
      <SearchField autoFocus placeholder="Search by name..." value={text} onChangeText={setText} />
      {matches.length > 0 ? (
        <RowGroup>
          {matches.map((medication) => (
            <MedicationRow
              key={medication.name}
              medication={medication}
              onPress={() => onChoose(medication)}
            />
          ))}
        </RowGroup>
      ) : (
        <EmptyState
          icon="medical-outline"
          title={text ? `No medications match "${text}"` : 'Start typing to search medications'}
        />
      )}
    </Screen>
  );
}

/**
 * The typical dose and the notes are left out if empty. The text asks for a width of 180 and may
 * grow or shrink, so the route badges move to a line of their own when they don't fit beside it.
 */
function MedicationRow({ medication, onPress }: { medication: Medication; onPress: () => void }) {
  const { name, routes, notes } = medication;
  const typical = typicalDose(medication);
  return (
    <Touchable
      onPress={onPress}
      style={{ minHeight: 64, paddingHorizontal: spacing.md, paddingVertical: 12 }}
    >
      <Row gap="sm" wrap>
        <Column gap={2} style={{ flexGrow: 1, flexShrink: 1, flexBasis: 180 }}>
          <Text size="action" weight="semiBold">
            {name}
          </Text>
          {typical && <Text color="textSecondary">{typical}</Text>}
          {notes && (
            <Text size="label" color="textSecondary" style={{ fontStyle: 'italic' }}>
              {notes}
            </Text>
          )}
        </Column>
        <Row gap="xs">
          {routes.map((route) => (
            <Badge key={route} label={route} tone={colors.hvBlue} />
          ))}
        </Row>
      </Row>
    </Touchable>
  );
}
