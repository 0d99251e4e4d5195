import { View } from 'react-native';

import { withCount } from '@/lib/text/countOf';
import { toggled } from '@/lib/toggled';

import { Button } from '../basics/Button';
import { OptionSelector, type DropdownOption, type OptionSelectorProps } from './OptionSelector';

interface ChoicesFieldProps extends OptionSelectorProps {
  values: readonly string[];
  /** In the order of choosing. */
  onValuesChange: (values: string[]) => void;
}

/** Any number of a list of options. */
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
