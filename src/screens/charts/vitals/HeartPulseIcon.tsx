/*
 * Draws an icon from two paths in a 24 by 24 box that scales with the given size. The line comes
 * second, so it is painted over the heart. Screen readers skip the icon.
 */
import Svg, { Path } from 'react-native-svg';

const HEART =
  'M12 21.2C5.4 15.6 2 12.3 2 8.4 2 5.3 4.4 3 7.3 3 9.1 3 10.9 3.9 12 5.4 13.1 3.9 14.9 3 16.7 3 19.6 3 22 5.3 22 8.4c0 3.9-3.4 7.2-10 12.8z';

/** A red heart crossed by a white pulse line. */
export function HeartPulseIcon({ size }: { size: number }) {
  return (
    <Svg width={size} height={size} viewBox="0 0 24 24" aria-hidden>
      <Path d={HEART} fill="#E5383B" />
      <Path
        d="M3.5 11.5h4.3l1.7-3.6 2.9 6.6 1.9-4.4.7 1.4h5.5"
        fill="none"
        stroke="#FFFFFF"
        strokeWidth={1.7}
        strokeLinecap="round"
        strokeLinejoin="round"
      />
    </Svg>
  );
}
