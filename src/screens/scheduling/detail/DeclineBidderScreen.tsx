import { useState } from 'react';

import { declineShiftGroupUser } from '@/api/scheduling/requests/pools';
import { Avatar } from '@/components/basics/Avatar';
import { Column } from '@/components/basics/Box';
import { Card } from '@/components/basics/Card';
import { Text } from '@/components/basics/Text';
import { WholeWords } from '@/components/basics/WholeWords';
import { FormField } from '@/components/fields/FormField';
import { useFocusOnOpen } from '@/components/fields/useFocusOnOpen';
import { useSave } from '@/components/forms/useSave';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { SheetButtons } from '@/components/overlays/ReviewSheet';
import type { ScreenProps } from '@/lib/navigation/routes';

import type { SchedulingRoutes } from '../routes';

const MAX_REASON_LENGTH = 500;

/** Removes a bidder from a pool of shifts. The screen itself is the confirmation. */
export function DeclineBidderScreen({
  route: { params },
  navigation,
}: ScreenProps<SchedulingRoutes, 'DeclineBidder'>) {
  const { poolShiftBubbleIds, userBubbleId, userName, primaryRole } = params;
  const [reason, setReason] = useState('');
  const { save, isSending } = useSave(
    () => declineShiftGroupUser(poolShiftBubbleIds, userBubbleId, reason.trim() || undefined),
    {
      entry: [reason, setReason],
      draftKey: `decline of ${userBubbleId} for ${poolShiftBubbleIds[0]}`,
      failureTitle: 'Decline failed',
      then: navigation.goBack,
    },
  );
  const field = useFocusOnOpen();

  return (
    <Screen
      header={<ScreenHeader title="Decline Bidder" onClose={() => !isSending && navigation.goBack()} />}
      footer={
        <SheetButtons
          kind="stop"
          label="Decline"
          acting={isSending}
          onPress={() => void save()}
          onCancel={navigation.goBack}
        />
      }
    >
      <Card isRow gap={12}>
        <Avatar name={userName ?? ''} photo={params.avatarUrl} />
        <Column fill>
          <WholeWords size="action" weight="bold">
            {userName || 'Unknown'}
          </WholeWords>
          {primaryRole && <Text color="textQuiet">{primaryRole}</Text>}
        </Column>
      </Card>
      <Text color="textSecondary">
        This will reject every pending bid this provider has on shifts in this pool. They&apos;ll be removed
        from the Interested list. You can add an optional reason — it&apos;ll be saved on the rejection record
        for audit and shown back in the admin pool.
      </Text>
      <FormField
        ref={field}
        multiline
        label="REASON (OPTIONAL)"
        placeholder="e.g. unavailable that day, double-booked, etc."
        maxLength={MAX_REASON_LENGTH}
        value={reason}
        disabled={isSending}
        onChangeText={setReason}
        helperText={`${reason.length}/${MAX_REASON_LENGTH}`}
      />
    </Screen>
  );
}
