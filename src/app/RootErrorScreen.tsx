import { StatusBar } from 'expo-status-bar';
import { ScrollView } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';

import { Column } from '../components/basics/Box';
import { Button } from '../components/basics/Button';
import { IconDisc } from '../components/basics/IconDisc';
import { Text } from '../components/basics/Text';
import { colors, radii, spacing } from '../theme/tokens';

interface RootErrorScreenProps {
  error: Error;
  componentStack: string | null;
  onRetry: () => void;
}

/** This screen has fixed dark colors, because the theme may be part of what failed. */
export function RootErrorScreen({ error, componentStack, onRetry }: RootErrorScreenProps) {
  const insets = useSafeAreaInsets();
  return (
    <Column
      fill
      center
      gap="md"
      padX="lg"
      style={{ backgroundColor: colors.background, paddingTop: insets.top, paddingBottom: insets.bottom }}
    >
      <StatusBar style="light" />
      <IconDisc icon="warning" color={colors.hvRed} />
      <Text heading={1} size="headline" weight="bold" color="#FFFFFF" align="center">
        Something went wrong
      </Text>
      <Text color="#E3E6EB" align="center">
        The app encountered an unexpected error. This has been logged for investigation.
      </Text>
      <Button label="Try Again" icon="refresh" onPress={onRetry} />
      <ScrollView
        style={{ flexGrow: 0, maxHeight: 300, width: '100%', maxWidth: 640, borderRadius: radii.md }}
        contentContainerStyle={{ padding: spacing.md, gap: spacing.md, backgroundColor: colors.surface }}
      >
        <Detail title="Error:" text={error.message || 'Unknown error'} />
        {error.stack && <Detail title="Stack trace:" text={error.stack} />}
        {componentStack && <Detail title="Component stack:" text={componentStack} />}
      </ScrollView>
    </Column>
  );
}

function Detail({ title, text }: { title: string; text: string }) {
  return (
    <Column gap="xs">
      <Text size="label" weight="semiBold" color="#FF4B57">
        {title}
      </Text>
      <Text size="caption" color="#E3E6EB" style={{ fontFamily: 'monospace' }}>
        {text}
      </Text>
    </Column>
  );
}
