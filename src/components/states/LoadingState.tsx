import { ActivityIndicator } from 'react-native';

import { Column } from '../basics/Box';
import { Text } from '../basics/Text';
import { useColor } from '../basics/useColor';

/** Fills the place of what is being loaded. Lists whose rows have a known shape show a Skeleton instead. */
export function LoadingState({ label = 'Loading' }: { label?: string }) {
  const color = useColor('textSecondary');
  return (
    <Column
      accessible
      accessibilityLabel={label}
      accessibilityRole="progressbar"
      center
      gap="md"
      pad="xl"
      style={{ flexGrow: 1 }}
    >
      <ActivityIndicator size="large" color={color} />
      <Text color="textSecondary" align="center">
        {label}
      </Text>
    </Column>
  );
}
