import { removeAvailabilityBlock, type AvailabilityBlock } from '@/api/marketplace/availability';
import { availabilityBlocks } from '@/api/marketplace/reads';
import { Column, Row } from '@/components/basics/Box';
import { Card } from '@/components/basics/Card';
import { Icon } from '@/components/basics/Icon';
import { IconButton } from '@/components/basics/IconButton';
import { Text } from '@/components/basics/Text';
import { useColor } from '@/components/basics/useColor';
import { LoadedList } from '@/components/lists/LoadedList';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { EmptyState } from '@/components/states/EmptyState';
import { showAtOnce } from '@/contexts/data/showAtOnce';
import { useLoaded } from '@/contexts/data/useLoaded';
import { useServerNow } from '@/contexts/data/useServerNow';
import { useAuth } from '@/contexts/session/AuthProvider';
import type { ScreenProps } from '@/lib/navigation/routes';
import { dayHeading } from '@/lib/time/dayHeading';
import { formatTimeRange24 } from '@/lib/time/time24';
import { showAlert } from '@/services/alert';
import { askFirst } from '@/services/ask';
import { attempt } from '@/services/attempt';

import { BlockForm } from './BlockForm';
import type { MarketplaceRoutes } from './routes';

/** When the provider can't work. */
export function AvailabilityScreen({ navigation }: ScreenProps<MarketplaceRoutes, 'MyAvailability'>) {
  const userId = useAuth().user?.userId;
  const read = userId ? availabilityBlocks(userId) : null;
  const blocks = useLoaded(read);
  const now = useServerNow();
  const dayOf = ({ startsAt }: AvailabilityBlock) => dayHeading(startsAt, undefined, now);

  const remove = ({ id }: AvailabilityBlock) =>
    attempt(
      async () => {
        const wasThere = await showAtOnce(
          read!,
          (shown) => shown.filter((block) => block.id !== id),
          () => removeAvailabilityBlock(id),
        );
        if (!wasThere) showAlert('Already removed', 'This block no longer exists.');
      },
      { failureTitle: "Couldn't remove" },
    );

  function askToRemove(block: AvailabilityBlock) {
    askFirst(
      'Remove this block?',
      block.source === 'shift_response'
        ? 'Shifts you declined for this window will come back to your Open Shifts list.'
        : "You'll start seeing open shifts during this time again.",
      { yes: 'Remove', isDestructive: true, then: () => remove(block) },
    );
  }

  return (
    <Screen scroll={false} header={<ScreenHeader title="My Availability" onBack={navigation.goBack} />}>
      <LoadedList
        {...blocks}
        keyOf={({ id }) => id}
        headingOf={dayOf}
        renderItem={(block) => (
          <BlockCard block={block} day={dayOf(block)} onRemove={() => askToRemove(block)} />
        )}
        empty={
          <EmptyState
            icon="calendar-clear-outline"
            title="No blocked times. You're available for everything you qualify for."
          />
        }
      >
        <Column gap="md">
          <Explainer />
          <BlockForm />
        </Column>
      </LoadedList>
    </Screen>
  );
}

function Explainer() {
  return (
    <Card isRow gap={12} align="start">
      <Icon name="information-circle" color="textSecondary" />
      <Text fill size="label" color="textSecondary">
        {
          "While a time is blocked you won't see or get notified about open shifts in that window, and scheduling knows not to count on you for on-call. Times shown in your local time."
        }
      </Text>
    </Card>
  );
}

interface BlockCardProps {
  block: AvailabilityBlock;
  /** The heading above the block. */
  day: string;
  onRemove: () => void;
}

function BlockCard({ block, day, onRemove }: BlockCardProps) {
  const times = formatTimeRange24(block.startsAt, block.endsAt);
  const stripe = useColor('alert');
  return (
    <Row
      gap="sm"
      background="surface"
      radius="md"
      padX="md"
      padY={12}
      style={{ borderLeftWidth: 5, borderLeftColor: stripe }}
    >
      <Column fill gap={2}>
        <Text size="title" weight="bold">
          {times}
          <Text size="label" color="textQuiet">
            {' · local'}
          </Text>
        </Text>
        <Text color="textSecondary">{sourceOf(block)}</Text>
      </Column>
      <IconButton
        icon="trash-outline"
        color="destructive"
        label={`Remove the block ${day}, ${times}`}
        onPress={onRemove}
      />
    </Row>
  );
}

function sourceOf({ source, eventName, reason }: AvailabilityBlock): string {
  if (source !== 'shift_response') return reason || 'Added manually';
  return eventName ? `From your response to ${eventName}` : 'From a shift you declined';
}
