/*
 * Shows one labeled text of a chart in either of two forms, chosen by whether the chart is
 * completed. An open chart gets a row to tap with a preview of at most three lines, a completed
 * one the whole text.
 */
import { Column, Row } from '@/components/basics/Box';
import { Icon, type IconName } from '@/components/basics/Icon';
import { Text } from '@/components/basics/Text';
import { EditableRow } from '@/components/fields/EditableRow';
import { useChart } from '@/contexts/charts/ChartProvider';
import { spacing } from '@/theme/tokens';

interface RecordRowProps {
  label: string;
  value: string | null | undefined;
  placeholder: string;
  icon: IconName;
  /**
   * Matters only while the chart is open. The read-only form can't be tapped in any case.
   */
  disabled?: boolean;
  onPress: () => void;
}

/** A text that one taps to change it. On a completed chart all of it can be read in place. */
export function RecordRow(props: RecordRowProps) {
  const { isCompleted } = useChart();
  return isCompleted ? <ReadOnlyRow {...props} /> : <EditableRow {...props} maxPreviewLines={3} />;
}

/**
 * Takes neither the press handler nor the placeholder, because an invitation to tap would be wrong
 * here. A missing text, or one of spaces alone, shows as a dash.
 */
function ReadOnlyRow({ label, value, icon }: RecordRowProps) {
  return (
    <Row
      accessible
      align="start"
      gap={12}
      padX="md"
      padY={12}
      radius="md"
      background="surface"
      style={{ marginBottom: spacing.sm }}
    >
      <Icon name={icon} color="textSecondary" />
      <Column fill gap="xs">
        <Text size="caption" weight="semiBold" color="textSecondary" capitals>
          {label}
        </Text>
        <Text>{value?.trim() || '—'}</Text>
      </Column>
    </Row>
  );
}
