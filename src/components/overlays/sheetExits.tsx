import { Pressable, View } from 'react-native';

interface ExitProps {
  onClose: () => void;
}

/**
 * The area around a sheet, which closes the sheet when tapped. It can't have the focus, so keyboards and screen readers
 * begin in the sheet.
 */
export const TapBeside = ({ onClose }: ExitProps) => (
  <View onStartShouldSetResponder={() => true} onResponderRelease={onClose} style={{ flex: 1 }} />
);

/** A button for people who can't tap beside the sheet. It stands at the end, so that the content comes first. */
export const CloseAtEnd = ({ label = 'Close', onClose }: ExitProps & { label?: string }) => (
  <Pressable accessibilityRole="button" accessibilityLabel={label} onPress={onClose} style={{ height: 1 }} />
);
