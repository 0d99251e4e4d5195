import { Card } from '@/components/basics/Card';
import { Icon } from '@/components/basics/Icon';
import { Text } from '@/components/basics/Text';
import { useChart } from '@/contexts/charts/ChartProvider';

/** Tells whoever still has a form open why it can't be saved any more. */
export function CompletedLine() {
  const { isCompleted } = useChart();
  if (!isCompleted) return null;
  return (
    <Card isRow aria-live="polite" gap="sm">
      <Icon name="lock-closed" color="success" />
      <Text fill weight="medium">
        This chart is completed. Open it again to change it.
      </Text>
    </Card>
  );
}
