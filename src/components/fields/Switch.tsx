import { View } from 'react-native';

import { useAppSettings } from '@/theme/AppSettings';

import { Touchable } from '../basics/Touchable';
import { useColor, type ColorValue } from '../basics/useColor';

interface SwitchProps {
  /** What it turns on. */
  label: string;
  value: boolean;
  onValueChange: (value: boolean) => void;
  /** The color of the track while the switch is on. */
  color?: ColorValue;
  disabled?: boolean;
}

export function Switch({ label, value, onValueChange, color, disabled }: SwitchProps) {
  return (
    <Touchable
      accessibilityLabel={label}
      accessibilityRole="switch"
      aria-checked={value}
      disabled={disabled}
      onPress={() => onValueChange(!value)}
    >
      <SwitchTrack on={value} color={color} />
    </Touchable>
  );
}

/** Only the looks, for a control that is more than the switch, such as a whole row. */
export function SwitchTrack({ on, color = 'success' }: { on: boolean; color?: ColorValue }) {
  const { themeMode, theme } = useAppSettings();
  const onColor = useColor(color);
  const offColor = themeMode === 'dark' ? theme.iconMuted : '#767676';
  return (
    <View
      style={{
        width: 52,
        height: 32,
        padding: 3,
        borderRadius: 16,
        alignItems: on ? 'flex-end' : 'flex-start',
        backgroundColor: on ? onColor : offColor,
      }}
    >
      <View
        style={{
          width: 26,
          height: 26,
          borderRadius: 13,
          backgroundColor: '#FFFFFF',
          boxShadow: '0 1px 3px rgba(0, 0, 0, 0.3)',
        }}
      />
    </View>
  );
}
