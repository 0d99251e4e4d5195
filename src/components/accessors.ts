/** What screens read while they draw, in one place. */
export { useAccessGuard } from '../contexts/useAccessGuard';
export { useActivityHeartbeat } from '../contexts/useActivityHeartbeat';
export { useShiftPolling } from '../contexts/useShiftPolling';
export { BREAKPOINTS } from '../theme/breakpoints';
export { useTheme } from '../theme/useTheme';
export { useOrientationLock } from './useOrientationLock';
export { orientationResponsive, responsive, useResponsive } from './useResponsive';
