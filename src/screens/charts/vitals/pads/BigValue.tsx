import type { ReactNode } from 'react';
import { useWindowDimensions } from 'react-native';

import { Row } from '@/components/basics/Box';
import { Text, type TextProps } from '@/components/basics/Text';
import { useStatusInk } from '@/components/basics/useColor';

const SIZE = 64;
/** The value's size on the smallest phones, where the keys need the room. */
const SMALL_SIZE = 46;
const SMALL_PHONE = 600;

interface BigValueProps {
  text: string;
  /** The color of the value's grade. Undefined if the value isn't graded. */
  color: string | undefined;
  unit: string;
  /** The unit stands beside the value in place of below it. */
  isUnitBeside?: boolean;
  /** Stands before the value. */
  mark?: ReactNode;
}

/** What is being typed, to be read at arm's length. */
export function BigValue({ text, color, unit, isUnitBeside, mark }: BigValueProps) {
  const isBeside = useWindowDimensions().height < SMALL_PHONE || isUnitBeside;
  return (
    <>
      <Row gap="sm" justify="center">
        {mark}
        <BigNumber text={text} color={color} aria-live="polite" />
        {isBeside && <Unit text={unit} />}
      </Row>
      {!isBeside && <Unit text={unit} />}
    </>
  );
}

interface BigNumberProps extends Omit<TextProps, 'color' | 'children'> {
  text: string;
  color?: string;
}

export function BigNumber({ text, color, style, ...rest }: BigNumberProps) {
  const ink = useStatusInk(color ?? '#888888');
  const fontSize = useWindowDimensions().height < SMALL_PHONE ? SMALL_SIZE : SIZE;
  return (
    <Text
      weight="bold"
      color={!text ? 'textMuted' : color ? ink : 'textPrimary'}
      maxFontSizeMultiplier={1.2}
      style={[{ fontSize, lineHeight: fontSize * 1.15, fontVariant: ['tabular-nums'] }, style]}
      {...rest}
    >
      {text || '—'}
    </Text>
  );
}

export const Unit = ({ text }: { text: string }) => (
  <Text size="action" weight="medium" color="textSecondary" align="center">
    {text}
  </Text>
);
