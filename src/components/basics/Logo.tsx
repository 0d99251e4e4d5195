import { Image } from 'react-native';

import { useAppSettings } from '@/theme/AppSettings';

interface LogoProps {
  size: number;
  /** The address of a picture to show in its place. */
  custom?: string | null;
}

/** The firm's logo, in the version that can be seen in the current mode. */
export function Logo({ size, custom }: LogoProps) {
  const { themeMode } = useAppSettings();
  const own =
    themeMode === 'dark'
      ? require('../../../assets/hv-icon-white.png')
      : require('../../../assets/icon-logo.png');
  return (
    <Image
      source={custom ? { uri: custom } : own}
      resizeMode="contain"
      style={{ width: size, height: size }}
    />
  );
}
