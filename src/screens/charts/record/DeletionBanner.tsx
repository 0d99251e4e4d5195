/*
 * Shows a banner while a request to delete the chart is pending, and adds the buttons to decide on
 * it for users of level 5 or higher. The banner itself needs just the chart. Decide loads the
 * user's level and passes the chosen call to useDecision, whose busy state disables both buttons,
 * so that approving and rejecting can't overlap.
 */
import { useNavigation } from '@react-navigation/native';

import { approveChartDeletion, rejectChartDeletion } from '@/api/charts/chart';
import { getCurrentUserLevel } from '@/api/chat/chatUsers';
import { Row } from '@/components/basics/Box';
import { Button } from '@/components/basics/Button';
import { Icon } from '@/components/basics/Icon';
import { Text } from '@/components/basics/Text';
import { useChart } from '@/contexts/charts/ChartProvider';
import { useLoaded } from '@/contexts/data/useLoaded';
import { useAuth } from '@/contexts/session/AuthProvider';
import type { AccountId } from '@/lib/ids';
import type { Read } from '@/services/data/reads';

import { RecordBanner } from './RecordBanner';
import { useDecision } from './useDecision';

const APPROVER_LEVEL = 5;

/** Says that somebody has asked to delete the chart. Users of a high enough level decide on it here. */
export function DeletionBanner() {
  const { chart } = useChart();
  if (chart?.deletionStatus !== 'pending') return null;
  return (
    <RecordBanner color="destructive">
      <Row gap="sm" style={{ flexGrow: 1, minHeight: 44 }}>
        <Icon name="trash-outline" size={24} color="destructive" />
        <Text shrink weight="semiBold" color="destructive">
          Deletion pending approval
        </Text>
      </Row>
      <Decide chartId={chart.id} askedBy={chart.deletionRequestedBy} />
    </RecordBanner>
  );
}

/**
 * The user's id is part of the name, so that one user's level isn't taken for another's on a
 * shared device.
 */
const levelOf = (userId: AccountId): Read<number> => ({
  name: ['user-level', userId],
  load: () => getCurrentUserLevel(userId),
});

function Decide({ chartId, askedBy }: { chartId: string; askedBy: string | null }) {
  const { user } = useAuth();
  // Without a chat user id there is nothing to load, and the level stays unknown.
  const level = useLoaded(user?.chatUserId ? levelOf(user.chatUserId) : null);
  const navigation = useNavigation();
  const { isBusy, take, ask } = useDecision();
  // An unknown level counts as 0, so the buttons stay hidden while it loads or if loading fails.
  // Level 4 sees the banner alone, level 5 the buttons too.
  if ((level.data ?? 0) < APPROVER_LEVEL) return null;

  const approve = () =>
    ask({
      title: 'Approve Deletion',
      message: 'This will permanently remove the chart from the active list.',
      button: { text: 'Approve', style: 'destructive' },
      decide: () => approveChartDeletion(chartId),
      failure: 'Could not approve deletion',
      // A user who has gone to another screen meanwhile stays there.
      onDone: () => navigation.isFocused() && navigation.goBack(),
    });
  // Uses take, without the title and message that approving passes to ask: rejecting leaves the
  // chart in place. The screen stays open as well, since there is no onDone.
  const reject = () =>
    take({ decide: () => rejectChartDeletion(chartId), failure: 'Could not reject deletion' });
  // Whoever asked for the deletion doesn't get the Approve button, so a second person has to
  // agree. They can still reject, which withdraws their own request.
  return (
    <Row gap="sm">
      {askedBy !== user?.userId && <Button kind="stop" label="Approve" disabled={isBusy} onPress={approve} />}
      <Button kind="destructive" label="Reject" disabled={isBusy} onPress={() => void reject()} />
    </Row>
  );
}
