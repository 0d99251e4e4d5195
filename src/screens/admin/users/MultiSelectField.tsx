import { Column, Row } from '@/components/basics/Box';
import { RemovableChip } from '@/components/basics/RemovableChip';
import { DropdownField, type DropdownOption } from '@/components/fields/DropdownField';

interface MultiSelectFieldProps {
  label: string;
  options: readonly DropdownOption[];
  selectedValues: readonly string[];
  onValuesChange: (values: string[]) => void;
  placeholder?: string;
  helperText?: string;
  disabled?: boolean;
}

/** Chooses several options, each shown as a chip. */
export function MultiSelectField({
  label,
  options,
  selectedValues,
  onValuesChange,
  placeholder = 'Add...',
  helperText,
  disabled = false,
}: MultiSelectFieldProps) {
  const others = options.filter(({ value }) => !selectedValues.includes(value));
  const nameOf = (chosen: string) => options.find(({ value }) => value === chosen)?.label ?? chosen;
  return (
    <Column gap="sm">
      <DropdownField
        label={label}
        placeholder={placeholder}
        helperText={helperText}
        options={others}
        disabled={disabled || others.length === 0}
        onValueChange={(value) => onValuesChange([...selectedValues, value])}
      />
      {selectedValues.length > 0 && (
        <Row wrap gap="sm">
          {selectedValues.map((value) => (
            <RemovableChip
              key={value}
              label={nameOf(value)}
              onRemove={
                disabled ? undefined : () => onValuesChange(selectedValues.filter((other) => other !== value))
              }
            />
          ))}
        </Row>
      )}
    </Column>
  );
}
