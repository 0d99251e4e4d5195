import { View } from 'react-native';

import { Row } from '../basics/Box';
import { Button } from '../basics/Button';
import { IconButton } from '../basics/IconButton';
import { Text } from '../basics/Text';

interface SelectionBarProps {
  count: number;
  isBusy: boolean;
  onSnooze: () => void;
  onResolve: () => void;
  onClose: () => void;
}

/** The actions for all selected conversations. */
export function SelectionBar({ count, isBusy, onSnooze, onResolve, onClose }: SelectionBarProps) {
  const disabled = count === 0 || isBusy;
  return (
    <Row wrap gap="sm">
      <Row style={{ flexGrow: 1 }}>
        <IconButton icon="close" label="End selection" onPress={onClose} />
        <Text weight="semiBold" aria-live="polite">{`${count} selected`}</Text>
      </Row>
      <View style={{ flexGrow: 1 }}>
        <Button kind="secondary" icon="time" label="Snooze" disabled={disabled} onPress={onSnooze} />
      </View>
      <View style={{ flexGrow: 1 }}>
        <Button
          icon="checkmark-circle"
          label="Resolve"
          disabled={disabled}
          busy={isBusy}
          onPress={onResolve}
        />
      </View>
    </Row>
  );
}
