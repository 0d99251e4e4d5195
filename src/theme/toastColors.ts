import type { ToastTier } from '../lib/notifications/toastContent';

import type { ThemeMode } from './AppSettings';

export const ACCENT_COLORS: Record<ToastTier, Record<ThemeMode, string>> = {
  muted: { dark: '#888888', light: '#999999' },
  attention: { dark: '#F5A623', light: '#E09800' },
  special: { dark: 'rgba(194,32,38,0.5)', light: 'rgba(194,32,38,0.3)' },
  urgent: { dark: '#EF4444', light: '#DC2626' },
};

export const TOAST_THEME = {
  dark: {
    bg: '#2a2a2a',
    border: 'rgba(255,255,255,0.08)',
    text: '#EDEDED',
    subtext: '#999999',
    badgeBg: 'rgba(255,255,255,0.08)',
    avatarBg: '#444444',
    buttonBg: '#3F3F3F',
    buttonText: '#EDEDED',
  },
  light: {
    bg: '#FFFFFF',
    border: 'rgba(0,0,0,0.08)',
    text: '#1C1C1C',
    subtext: '#666666',
    badgeBg: 'rgba(0,0,0,0.06)',
    avatarBg: '#D1D5DB',
    buttonBg: '#E5E7EB',
    buttonText: '#1C1C1C',
  },
} as const;

export const resolveAccentColor = (tier: ToastTier, mode: ThemeMode): string => ACCENT_COLORS[tier][mode];
export const resolveToastTheme = (mode: ThemeMode) => TOAST_THEME[mode];
