import { Text, type TextProps } from './Text';
import { Touchable, type TouchableProps } from './Touchable';

interface TextButtonProps
  extends Omit<TouchableProps, 'children'>, Pick<TextProps, 'size' | 'weight' | 'color'> {
  label: string;
}

/** A text that one taps, for what a Button would make too much of; also a link, by its accessibility role. */
export function TextButton({
  label,
  size = 'action',
  weight = 'semiBold',
  color = 'accent',
  ...touchable
}: TextButtonProps) {
  return (
    <Touchable {...touchable}>
      <Text size={size} weight={weight} color={color}>
        {label}
      </Text>
    </Touchable>
  );
}
