import { Row } from './Box';
import { Icon, type IconName } from './Icon';
import { Text } from './Text';
import { Touchable } from './Touchable';

interface RemovableChipProps {
  label: string;
  /** An icon before the label that says that something is wrong with this entry. */
  warning?: IconName;
  /** Without this, the chip can't be removed. */
  onRemove?: () => void;
}

/** One of several entries that somebody chose or typed. A tap removes it. */
export function RemovableChip({ label, warning, onRemove }: RemovableChipProps) {
  const body = (
    <Row
      gap="xs"
      padX={12}
      padY="xs"
      background="card"
      border={warning ? 'alert' : true}
      style={{ minHeight: 38, borderRadius: 99 }}
    >
      {warning && <Icon name={warning} size={18} color="alert" />}
      <Text shrink size="label" weight="medium">
        {label}
      </Text>
      {onRemove && <Icon name="close-circle" size={18} color="iconSecondary" />}
    </Row>
  );
  if (!onRemove) return body;
  return (
    <Touchable accessibilityLabel={`Remove ${label}`} onPress={onRemove} style={{ maxWidth: '100%' }}>
      {body}
    </Touchable>
  );
}
