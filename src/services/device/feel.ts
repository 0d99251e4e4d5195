import {
  impactAsync,
  ImpactFeedbackStyle as Impact,
  notificationAsync,
  NotificationFeedbackType as Outcome,
  selectionAsync,
} from 'expo-haptics';

const FEELINGS = {
  success: () => notificationAsync(Outcome.Success),
  warning: () => notificationAsync(Outcome.Warning),
  error: () => notificationAsync(Outcome.Error),
  light: () => impactAsync(Impact.Light),
  medium: () => impactAsync(Impact.Medium),
  heavy: () => impactAsync(Impact.Heavy),
  choice: selectionAsync,
};

/** Vibrates briefly. Does nothing on devices that can't. */
export function feel(what: keyof typeof FEELINGS): void {
  void FEELINGS[what]().catch(() => {});
}
