import type { ReactNode } from 'react';
import Svg, { Circle, Path, type PathProps } from 'react-native-svg';

/** The icons are drawn, since old phones and some browsers have no emojis for them. */
interface VitalIconProps {
  size: number;
}

const RED = '#E5383B';
const PINK = '#EC7F95';

const line = (stroke: string, strokeWidth = 2): PathProps => ({
  fill: 'none',
  stroke,
  strokeWidth,
  strokeLinecap: 'round',
  strokeLinejoin: 'round',
});

const Drawing = ({ size, children }: VitalIconProps & { children: ReactNode }) => (
  <Svg width={size} height={size} viewBox="0 0 24 24" aria-hidden>
    {children}
  </Svg>
);

/** A heart with its vessels. */
export const BloodPressureIcon = ({ size }: VitalIconProps) => (
  <Drawing size={size}>
    <Path d="M8.2 9V3.2" {...line('#4F8FDB', 2.6)} />
    <Path d="M12 9V5.4c0-2.6 4.4-2.6 4.4 0V8" {...line(RED, 2.6)} />
    <Path
      d="M12 21.8C7 19.8 3.8 15.7 4.2 11.8 4.5 8.7 7.3 7.3 9.7 8.3c1.9-1.5 5.4-1.7 7.7 0 3 2.2 2.7 7-.1 10.4-1.6 1.9-3.8 3-5.3 3.1z"
      fill={RED}
    />
  </Drawing>
);

/** A red heart crossed by a white pulse line. */
export const HeartPulseIcon = ({ size }: VitalIconProps) => (
  <Drawing size={size}>
    <Path
      d="M12 21.2C5.4 15.6 2 12.3 2 8.4 2 5.3 4.4 3 7.3 3 9.1 3 10.9 3.9 12 5.4 13.1 3.9 14.9 3 16.7 3 19.6 3 22 5.3 22 8.4c0 3.9-3.4 7.2-10 12.8z"
      fill={RED}
    />
    <Path d="M3.5 11.5h4.3l1.7-3.6 2.9 6.6 1.9-4.4.7 1.4h5.5" {...line('#FFFFFF', 1.7)} />
  </Drawing>
);

const LUNG =
  'M10.4 9.8C9 6.9 7 6.4 5.5 8.8 3.5 12.1 2.5 15.8 2.8 18.6c.2 2.3 2 2.7 4.2 1.8 2.5-1 3.4-1.9 3.4-4.2z';

export const LungsIcon = ({ size }: VitalIconProps) => (
  <Drawing size={size}>
    <Path d="M12 3v6.5m-2 2 2-2 2 2" {...line(PINK)} />
    <Path d={LUNG} fill={PINK} />
    <Path d={LUNG} fill={PINK} transform="translate(24 0) scale(-1 1)" />
  </Drawing>
);

export const AirIcon = ({ size }: VitalIconProps) => (
  <Drawing size={size}>
    <Path
      d="M3 9h10.5a3 3 0 1 0-3-3M3 13h15a3 3 0 1 1-3 3M3 17h6.5a2.3 2.3 0 1 1-2.3 2.3"
      {...line('#4FA8DE')}
    />
  </Drawing>
);

export const ThermometerIcon = ({ size }: VitalIconProps) => (
  <Drawing size={size}>
    <Path d="M15 13.4V5.2a3 3 0 0 0-6 0v8.2a5 5 0 1 0 6 0z" {...line('#8C96A3', 1.8)} />
    <Path d="M12 17V8" {...line(RED, 2.2)} />
    <Circle cx={12} cy={17.4} r={2.7} fill={RED} />
  </Drawing>
);

export const BloodDropIcon = ({ size }: VitalIconProps) => (
  <Drawing size={size}>
    <Path d="M12 2.4S5.2 10.2 5.2 15a6.8 6.8 0 0 0 13.6 0C18.8 10.2 12 2.4 12 2.4z" fill={RED} />
  </Drawing>
);

/** A breath as capnography draws it. */
export const CapnogramIcon = ({ size }: VitalIconProps) => (
  <Drawing size={size}>
    <Path d="M2 18.5h3.2L7 8.6l9-2.1 1.8 12H22" {...line('#D9962B', 2.2)} />
  </Drawing>
);
