import { BottomSheetFlatList } from '@gorhom/bottom-sheet';
import { useState } from 'react';
import { View } from 'react-native';

import { Column, Row } from '@/components/basics/Box';
import { Button } from '@/components/basics/Button';
import { Text } from '@/components/basics/Text';
import { SearchField } from '@/components/fields/SearchField';
import { OptionRow } from '@/components/lists/OptionRow';
import { DraggableSheet } from '@/components/overlays/DraggableSheet';
import { countOf } from '@/lib/text/countOf';
import { toggled } from '@/lib/toggled';

interface Option {
  value: string;
  label: string;
  /** A short form of the label, which the search finds too. */
  note?: string;
}

interface ChoicesSheetProps extends ChoicesProps {
  isOpen: boolean;
}

interface ChoicesProps {
  title: string;
  text: string;
  options: readonly Option[];
  stored: string[];
  /** Only for lists that are long enough for a search. */
  searchHint?: string;
  /** The word for one option, to say how many are chosen. */
  countedAs?: string;
  saveLabel: string;
  isSaving: boolean;
  onSave: (values: string[]) => void;
  onClose: () => void;
}

/** Chooses any number of options, which are saved together. Whenever the sheet opens, the stored options are chosen. */
export function ChoicesSheet({ isOpen, ...choices }: ChoicesSheetProps) {
  return (
    <DraggableSheet
      source={isOpen ? choices : null}
      keyOf={({ title }) => title}
      stops={['88%']}
      scroll={false}
      onClose={choices.onClose}
    >
      {(open) => <Choices {...open} />}
    </DraggableSheet>
  );
}

function Choices({
  title,
  text,
  options,
  stored,
  searchHint,
  countedAs,
  saveLabel,
  isSaving,
  onSave,
  onClose,
}: ChoicesProps) {
  const [values, setValues] = useState(stored);
  const [search, setSearch] = useState('');
  const searched = search.trim() ? search.toLowerCase() : '';
  const found = options.filter(({ label, note = '' }) =>
    [label, note].some((word) => word.toLowerCase().includes(searched)),
  );
  return (
    <Column fill pad="md" gap="md">
      <BottomSheetFlatList
        data={found}
        keyExtractor={({ value }: Option) => value}
        keyboardShouldPersistTaps="handled"
        style={{ flex: 1 }}
        ListHeaderComponent={
          <Column gap="md">
            <Column gap="xs">
              <Text size="title" weight="semiBold" heading={1}>
                {title}
              </Text>
              <Text size="label" color="textSecondary">
                {text}
              </Text>
            </Column>
            {searchHint && <SearchField value={search} onChangeText={setSearch} placeholder={searchHint} />}
            {countedAs && values.length > 0 && (
              <Text size="label" weight="semiBold" aria-live="polite">
                {`${countOf(values.length, countedAs)} selected`}
              </Text>
            )}
          </Column>
        }
        renderItem={({ item: { value, label, note } }: { item: Option }) => (
          <OptionRow
            isOneOfMany
            label={note ? `${label} (${note})` : label}
            selected={values.includes(value)}
            onPress={() => setValues((before) => toggled(before, value))}
          />
        )}
      />
      <Row gap="sm" wrap>
        <View style={{ flexGrow: 1 }}>
          <Button kind="secondary" label="Cancel" onPress={onClose} />
        </View>
        <View style={{ flexGrow: 3 }}>
          <Button label={saveLabel} busy={isSaving} onPress={() => onSave(values)} />
        </View>
      </Row>
    </Column>
  );
}
