import { useState, type ReactNode } from 'react';
import { View } from 'react-native';

import { getTileDisplay, readVital, type VitalFormParams } from '@/api/charts/rules/vitalSigns';
import { Column } from '@/components/basics/Box';
import { Divider } from '@/components/basics/Divider';
import { SegmentedControl } from '@/components/fields/SegmentedControl';

import type { VitalTile } from '../vitalTiles';
import { BigValue } from './BigValue';
import { afterKey } from './keys';
import { NumericKeypad } from './NumericKeypad';
import { Pad } from './Pad';
import { SeverityBadge } from './SeverityBadge';
import { SeverityBar, type Scale } from './SeverityBar';

/** The badge's place is kept free, so that nothing moves when the first digit is typed. */
export const BADGE_HEIGHT = 28;

interface Choice {
  label: string;
  field: keyof VitalFormParams;
  options: readonly string[];
  displayLabels?: readonly string[];
}

interface NumberPadProps {
  title: string;
  tile: VitalTile['key'];
  field: keyof VitalFormParams;
  /** The form's values for this pad, as far as they were entered. */
  given: VitalFormParams;
  age?: number;
  unit: string;
  isUnitBeside?: boolean;
  mark?: ReactNode;
  decimal?: boolean;
  scale?: Scale;
  choices?: readonly Choice[];
}

/** The pad for a vital sign that is one number, with choices such as the pulse's rhythm. */
export function NumberPad({
  title,
  tile,
  field,
  given,
  age,
  decimal,
  scale,
  choices,
  ...looks
}: NumberPadProps) {
  const [texts, setTexts] = useState<VitalFormParams>(() => withEmpty(given));
  const text = texts[field] ?? '';
  const display = getTileDisplay(tile, texts, age);
  const change = (name: keyof VitalFormParams, value: string) =>
    setTexts((held) => (held[name] === value ? held : { ...held, [name]: value }));
  return (
    <Pad
      title={title}
      tile={tile}
      age={age}
      texts={texts}
      keypad={
        <NumericKeypad
          decimal={decimal}
          onPress={(key) =>
            setTexts((held) => ({ ...held, [field]: afterKey(held[field] ?? '', key, decimal) }))
          }
        />
      }
      choices={
        choices && (
          <Column gap="md">
            <Divider inset={0} />
            {choices.map(({ field: name, ...choice }) => (
              <SegmentedControl
                key={name}
                value={texts[name] ?? ''}
                onChange={(value) => change(name, value)}
                {...choice}
              />
            ))}
          </Column>
        )
      }
    >
      <BigValue text={text} color={display?.color} {...looks} />
      {scale && (
        <SeverityBar
          name={title}
          value={readVital(text)}
          dotColor={display?.color ?? ''}
          onValueChange={(value) => change(field, String(value))}
          {...scale}
        />
      )}
      <View style={{ minHeight: BADGE_HEIGHT }}>{display && <SeverityBadge {...display} />}</View>
    </Pad>
  );
}

/** The pad returns missing values as empty texts. */
const withEmpty = (given: VitalFormParams): VitalFormParams =>
  Object.fromEntries(Object.entries(given).map(([name, value]) => [name, value ?? '']));
