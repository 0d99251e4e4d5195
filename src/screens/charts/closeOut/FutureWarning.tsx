import { Row } from '@/components/basics/Box';
import { Icon } from '@/components/basics/Icon';
import { Text } from '@/components/basics/Text';
import { useColor } from '@/components/basics/useColor';
import { tint } from '@/theme/tint';
import { spacing } from '@/theme/tokens';

/** Under a time that hasn't come yet. */
export function FutureWarning({ text }: { text: string }) {
  return (
    <Row
      aria-live="polite"
      gap="sm"
      pad="md"
      radius="md"
      background={tint(useColor('error'), '15')}
      style={{ marginBottom: spacing.lg }}
    >
      <Icon name="alert-circle" color="error" />
      <Text fill weight="medium" color="error">
        {text}
      </Text>
    </Row>
  );
}
