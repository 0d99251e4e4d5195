import { CATEGORY_CHIPS, type CategoryChip } from '@/api/events/places';
import { Row } from '@/components/basics/Box';
import { Chip } from '@/components/basics/Chip';
import { Strip } from '@/components/lists/Strip';

interface CategoryChipsProps {
  chip: CategoryChip;
  onChip: (chip: CategoryChip) => void;
}

export function CategoryChips({ chip, onChip }: CategoryChipsProps) {
  return (
    <Strip>
      <Row gap="sm" role="radiogroup" aria-label="Which places">
        {CATEGORY_CHIPS.map(({ id, label }) => (
          <Chip key={id} label={label} selected={id === chip} onPress={() => onChip(id)} />
        ))}
      </Row>
    </Strip>
  );
}
