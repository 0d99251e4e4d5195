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

/** Kept free, so that nothing moves when the first digit is typed. */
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
  /** What the form holds; absent where it has nothing. */
  given: VitalFormParams;
  age?: number;
  unit: string;
  isUnitBeside?: boolean;
  mark?: ReactNode;
  decimal?: boolean;
  scale?: Scale;
  choices?: readonly Choice[];
}

/** Takes a vital sign that is one number, with what belongs to it. */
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

/** An absent value is handed back as an empty one. */
const withEmpty = (given: VitalFormParams): VitalFormParams =>
  Object.fromEntries(Object.entries(given).map(([name, value]) => [name, value ?? '']));
