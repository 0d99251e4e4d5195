/*
 * Shows a banner with a button to re-open while the chart is completed, and sends waiting entries
 * while it isn't. Re-opening goes through useDecision, which gets the question, the call and the
 * words for a failure. Once isCompleted turns false, the banner disappears and the effect sends
 * what was held back.
 */
import { useEffect } from 'react';

import { reopenChart } from '@/api/charts/chart';
import { Column, Row } from '@/components/basics/Box';
import { Button } from '@/components/basics/Button';
import { Icon } from '@/components/basics/Icon';
import { Text } from '@/components/basics/Text';
import { useTextRoom } from '@/components/basics/useTextRoom';
import { useChart } from '@/contexts/charts/ChartProvider';
import { charting } from '@/contexts/charts/sendWaiting';

import { useMomentOf } from '../entry/useMomentOf';
import { RecordBanner } from './RecordBanner';
import { useDecision } from './useDecision';

/** Says that the chart is closed, and opens it again. */
export function CompletedBanner() {
  const { chart, isCompleted } = useChart();
  const momentOf = useMomentOf();
  const { isBusy, ask } = useDecision();
  const textRoom = useTextRoom(180);
  // What was written while the chart was closed can be stored once somebody has opened it.
  useEffect(() => {
    // Runs on mount for an open chart as well, not just after a re-opening. It goes through all of
    // charting, not through this chart's entries alone.
    if (!isCompleted) charting.forEach(({ sendAll }) => sendAll());
  }, [isCompleted]);
  // Must stay below the effect: with an earlier return, the hooks would change in number between
  // renders, and React forbids that.
  if (!chart || !isCompleted) return null;

  // May be missing on a completed chart. The line then reads "Closed · Read-only", without a time.
  const closedAt = chart.chartCompletedAt;
  const reopen = () =>
    ask({
      title: 'Re-open chart',
      message: 'Re-opening will allow edits and unlock the chart. This action is logged.',
      button: { text: 'Re-open' },
      decide: () => reopenChart(chart.id),
      failure: 'Could not re-open',
    });
  return (
    <RecordBanner color="success">
      <Row gap="sm" style={textRoom}>
        <Icon name="checkmark-circle" size={26} color="success" />
        <Column fill>
          <Text weight="semiBold">Chart completed</Text>
          <Text size="note" color="textSecondary">
            {`Closed${closedAt ? ` ${momentOf(closedAt)}` : ''} · Read-only`}
          </Text>
        </Column>
      </Row>
      <Button kind="secondary" icon="lock-open-outline" label="Re-open" busy={isBusy} onPress={reopen} />
    </RecordBanner>
  );
}
