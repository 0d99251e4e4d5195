import { ScrollView } from 'react-native';

import { CATEGORY_CHIPS, type CategoryChip } from '@/api/events/places';
import { Row } from '@/components/basics/Box';
import { Chip } from '@/components/basics/Chip';

interface CategoryChipsProps {
  chip: CategoryChip;
  onChip: (chip: CategoryChip) => void;
}

export function CategoryChips({ chip, onChip }: CategoryChipsProps) {
  return (
    <ScrollView
      horizontal
      showsHorizontalScrollIndicator={false}
      keyboardShouldPersistTaps="handled"
      style={{ flexGrow: 0, flexShrink: 0 }}
    >
      <Row gap="sm" role="radiogroup" aria-label="Which places">
        {CATEGORY_CHIPS.map(({ id, label }) => (
          <Chip key={id} label={label} selected={id === chip} onPress={() => onChip(id)} />
        ))}
      </Row>
    </ScrollView>
  );
}
