import { View } from 'react-native';

import { withCount } from '@/lib/text/countOf';
import { toggled } from '@/lib/toggled';

import { Button } from '../basics/Button';
import { OptionSelector, type DropdownOption, type OptionSelectorProps } from './OptionSelector';

interface ChoicesFieldProps extends OptionSelectorProps {
  values: readonly string[];
  /** Called with the values in the order in which they were chosen. */
  onValuesChange: (values: string[]) => void;
}

/** A field in which any number of options can be chosen from a list. */
export function ChoicesField({ values, onValuesChange, ...selector }: ChoicesFieldProps) {
  const isChosen = ({ value }: DropdownOption) => values.includes(value);
  function choose({ value }: DropdownOption) {
    onValuesChange(toggled(values, value));
    return false;
  }
  const chosen = selector.options.filter(isChosen).map(({ label }) => label);
  return (
    <OptionSelector
      {...selector}
      hasSeveral
      text={chosen.length > 0 ? chosen.join(', ') : undefined}
      isChosen={isChosen}
      onChoose={choose}
      footer={(close) => (
        <View style={{ flex: 1 }}>
          <Button label={withCount('Done', chosen.length)} onPress={close} />
        </View>
      )}
    />
  );
}
