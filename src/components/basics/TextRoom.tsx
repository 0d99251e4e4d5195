import { Column, type BoxProps } from './Box';
import { useTextRoom } from './useTextRoom';

interface TextRoomProps extends BoxProps {
  /** The width that the words need at the usual text size. */
  least?: number;
}

/** Texts in a row that wraps: they fill it, and large ones send what stands at its end to the next line. */
export function TextRoom({ least = 130, style, ...column }: TextRoomProps) {
  return <Column {...column} style={[useTextRoom(least), style]} />;
}
