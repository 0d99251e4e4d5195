/*
 * Draws grey shapes roughly where a card's content will appear: a strip, a badge, two lines of
 * title, a place, two blocks of times and a row of actions. It takes no props and knows nothing of
 * the shift, so its sizes are fixed here and have to be changed by hand when the card's layout
 * changes.
 */
import { StyleSheet } from 'react-native';

import { spacing } from '@/theme/tokens';

import { Column, Row } from '../basics/Box';
import { Skeleton } from '../states/Skeleton';
import { useColor } from '../basics/useColor';

/** Takes the place of a shift card that is still loading. */
export function ShiftCardSkeleton() {
  return (
    <Column
      aria-hidden
      background="surface"
      radius="lg"
      style={{
        marginBottom: spacing.lg,
        overflow: 'hidden',
        boxShadow: '0 2px 8px rgba(0, 0, 0, 0.08)',
      }}
    >
      <Skeleton height={4} borderRadius={0} />
      <Column pad="md" gap="md">
        <Row justify="between">
          <Skeleton width={120} height={24} borderRadius={12} />
          <Dot size={20} />
        </Row>
        <Column gap="sm">
          <Skeleton width="75%" height={20} />
          <Skeleton width="55%" height={15} />
        </Column>
        <Row gap="sm">
          <Dot size={14} />
          <Skeleton width="60%" height={14} />
        </Row>
        <Row justify="between">
          <TimeBlock widths={[40, 65, 80]} align="start" />
          <Dot size={18} />
          <TimeBlock widths={[30, 65, 80]} align="end" />
        </Row>
      </Column>
      <ActionRow />
    </Column>
  );
}

/**
 * Half the size as radius makes the square a circle, for example 20 wide with a radius of 10.
 */
function Dot({ size }: { size: number }) {
  return <Skeleton width={size} height={size} borderRadius={size / 2} />;
}

/**
 * Each width is also the React key of its bar, so the widths within one block must differ, as 40,
 * 65 and 80 do.
 */
function TimeBlock({ widths, align }: { widths: number[]; align: 'start' | 'end' }) {
  return (
    <Column gap={6} align={align}>
      {widths.map((width) => (
        <Skeleton key={width} width={width} height={12} />
      ))}
    </Column>
  );
}

/**
 * The border is set through a plain style, which needs an actual colour and not a theme name,
 * hence the call to useColor.
 */
function ActionRow() {
  const borderTopColor = useColor('divider');
  return (
    <Row
      pad="md"
      gap="lg"
      justify="center"
      style={{ borderTopWidth: StyleSheet.hairlineWidth, borderTopColor }}
    >
      <Skeleton width={80} />
      <Skeleton width={1} height={20} borderRadius={0} />
      <Skeleton width={70} />
    </Row>
  );
}
