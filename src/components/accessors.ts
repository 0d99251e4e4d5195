/** Hooks for screens, and how a layout depends on the window's size. */
export { useSmsAccess } from '../contexts/chat/useSmsAccess';
export { useAccessGuard } from '../contexts/session/useAccessGuard';
export { useActivityHeartbeat } from '../contexts/session/useActivityHeartbeat';
export { useShiftPolling } from '../contexts/shifts/useShiftPolling';
export { BREAKPOINTS } from '../theme/breakpoints';
export { useTheme } from '../theme/useTheme';
export { useOrientationLock } from './screen/useOrientationLock';
export { orientationResponsive, responsive, useResponsive } from './screen/useResponsive';
