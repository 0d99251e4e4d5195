/** The hooks of the contexts that screens read while they draw. */
export { useSmsAccess } from '../contexts/chat/useSmsAccess';
export { useAccessGuard } from '../contexts/session/useAccessGuard';
export { useActivityHeartbeat } from '../contexts/session/useActivityHeartbeat';
export { useShiftPolling } from '../contexts/shifts/useShiftPolling';
export { BREAKPOINTS } from '../theme/breakpoints';
export { useTheme } from '../theme/useTheme';
export { useOrientationLock } from './screen/useOrientationLock';
export { orientationResponsive, responsive, useResponsive } from './screen/useResponsive';
