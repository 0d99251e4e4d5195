import { LinearGradient } from 'expo-linear-gradient';
import type { ReactNode } from 'react';
import type { StyleProp, ViewStyle } from 'react-native';

import { useAppSettings } from '@/theme/AppSettings';

interface GradientSurfaceProps {
  style?: StyleProp<ViewStyle>;
  children?: ReactNode;
  testID?: string;
}

/** The face of dashboard and shift cards. It keeps its colors whatever the user has edited. */
export function GradientSurface({ style, children, testID }: GradientSurfaceProps) {
  const { themeMode } = useAppSettings();
  return (
    <LinearGradient
      colors={themeMode === 'dark' ? ['#2A2A30', '#1C1C20'] : ['#FFFFFF', '#F4F5F8']}
      style={style}
      testID={testID}
    >
      {children}
    </LinearGradient>
  );
}
