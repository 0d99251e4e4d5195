import { View } from 'react-native';

import { Row } from '../basics/Box';
import { Text } from '../basics/Text';
import { useColor } from '../basics/useColor';

export function DateDivider({ dateString }: { dateString: string }) {
  const backgroundColor = useColor('divider');
  const line = <View style={{ flex: 1, height: 1, backgroundColor }} />;
  return (
    <Row gap="md" padX="md" padY={12}>
      {line}
      <Text shrink size="caption" weight="semiBold" color="textMuted" heading={2}>
        {dateString}
      </Text>
      {line}
    </Row>
  );
}
