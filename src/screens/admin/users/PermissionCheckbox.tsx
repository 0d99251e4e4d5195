import { Row } from '@/components/basics/Box';
import { Icon } from '@/components/basics/Icon';
import { Text } from '@/components/basics/Text';
import { Touchable } from '@/components/basics/Touchable';

interface PermissionCheckboxProps {
  label: string;
  checked: boolean;
  onToggle: (isOn: boolean) => void;
  disabled?: boolean;
}

/** One right. The whole row is the checkbox. */
export function PermissionCheckbox({ label, checked, onToggle, disabled }: PermissionCheckboxProps) {
  return (
    <Touchable
      accessibilityRole="checkbox"
      aria-checked={checked}
      disabled={disabled}
      onPress={() => onToggle(!checked)}
    >
      <Row gap={12} padX="md" style={{ minHeight: 52 }}>
        <Icon
          name={checked ? 'checkbox' : 'square-outline'}
          size={24}
          color={checked ? 'primary' : 'iconSecondary'}
        />
        <Text fill>{label}</Text>
      </Row>
    </Touchable>
  );
}
