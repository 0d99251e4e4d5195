export type BiometricType = 'faceid' | 'touchid' | 'none';

export function getBiometricDisplayName(type: BiometricType) {
  return type === 'touchid' ? 'Fingerprint' : 'Biometrics';
}

const ICONS = { faceid: 'scan', touchid: 'finger-print', none: 'lock-closed' } as const;

export function getBiometricIconName(type: BiometricType, outline = false) {
  const icon = ICONS[type];
  return outline ? (`${icon}-outline` as const) : icon;
}
