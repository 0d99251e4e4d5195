/*
 * Adapts `OptionSelector` to a single value: it finds the chosen option's label for the field and
 * passes on the value of a newly chosen one.
 */
import { OptionSelector, type DropdownOption, type OptionSelectorProps } from './OptionSelector';

export type { DropdownOption };

interface DropdownFieldProps extends OptionSelectorProps {
  value?: string | null;
  onValueChange: (value: string) => void;
}

/** A field in which one option is chosen from a list. */
export function DropdownField({ value, onValueChange, ...selector }: DropdownFieldProps) {
  // A null or missing value matches no option, so the field gets no text.
  const isChosen = (option: DropdownOption) => option.value === value;
  function choose(option: DropdownOption) {
    onValueChange(option.value);
    // `ChoicesField` returns false here and closes its list with a button instead.
    return true;
  }
  return (
    <OptionSelector
      {...selector}
      text={selector.options.find(isChosen)?.label}
      isChosen={isChosen}
      onChoose={choose}
    />
  );
}
