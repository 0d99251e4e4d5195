import { Row } from '@/components/basics/Box';

import { TapChip } from '../fastTrack/TapChip';

interface BigChipsProps<Option> {
  /** The question, for screen readers. */
  label: string;
  options: readonly Option[];
  chosen: string | undefined;
  /** The color of the selected chip. */
  color?: `#${string}`;
  onChoose: (option: Option) => void;
}

/** A few short answers of which one is chosen. */
export function BigChips<Option extends string>({
  label,
  options,
  chosen,
  color,
  onChoose,
}: BigChipsProps<Option>) {
  return (
    <Row wrap gap="sm" role="radiogroup" aria-label={label}>
      {options.map((option) => (
        <TapChip
          key={option}
          role="radio"
          label={option}
          color={color}
          isChosen={option === chosen}
          onPress={() => onChoose(option)}
        />
      ))}
    </Row>
  );
}
