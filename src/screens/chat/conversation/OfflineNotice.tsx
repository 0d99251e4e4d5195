import { Column, Row } from '../../../components/basics/Box';
import { Icon } from '../../../components/basics/Icon';
import { Text } from '../../../components/basics/Text';
import { useColor } from '../../../components/basics/useColor';
import { tint } from '../../../theme/tint';

export function OfflineNotice() {
  return (
    <Row aria-live="polite" gap={12} pad={12} radius="md" background={tint(useColor('alert'), '22')}>
      <Icon name="cloud-offline-outline" size={24} color="alert" />
      <Column fill gap={2}>
        <Text size="label" weight="semiBold">
          Chat is in offline mode
        </Text>
        <Text size="note" color="textSecondary">
          You can keep chatting. Messages and reactions will deliver and sync once reconnected.
        </Text>
      </Column>
    </Row>
  );
}
