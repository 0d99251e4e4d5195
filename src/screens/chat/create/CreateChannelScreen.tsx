import { createChannel } from '@/api/chat/channels';
import { usStates } from '@/api/usStates';
import { Column, Row } from '@/components/basics/Box';
import { Chip } from '@/components/basics/Chip';
import type { IconName } from '@/components/basics/Icon';
import { Text } from '@/components/basics/Text';
import { ChoiceCard } from '@/components/fields/ChoiceCard';
import { FormField } from '@/components/fields/FormField';
import { useForm } from '@/components/forms/useForm';
import { Columns } from '@/components/screen/Columns';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { ErrorState } from '@/components/states/ErrorState';
import { useChat } from '@/contexts/chat/ChatProvider';
import { useLoaded } from '@/contexts/data/useLoaded';
import { useAuth } from '@/contexts/session/AuthProvider';
import type { ScreenProps } from '@/lib/navigation/routes';
import { toggled } from '@/lib/toggled';
import { showAlert } from '@/services/alert';

import type { ChatRoutes } from '../routes';

const EMPTY = { name: '', description: '', visibilityType: 'global', regions: [] as string[] };

const VISIBILITIES: { value: 'global' | 'regional'; title: string; icon: IconName; hint: string }[] = [
  { value: 'global', title: 'Global', icon: 'globe-outline', hint: 'Visible to all users' },
  { value: 'regional', title: 'Regional', icon: 'map-outline', hint: 'Visible by state/region' },
];

export function CreateChannelScreen({ navigation }: ScreenProps<ChatRoutes, 'CreateChannel'>) {
  const { user } = useAuth();
  const { refreshThreads } = useChat();
  const form = useForm(
    EMPTY,
    async (_, { name, description, visibilityType, regions }, id) => {
      await createChannel({
        id,
        name: name.trim(),
        description: description.trim() || undefined,
        visibilityType: visibilityType === 'regional' ? 'regional' : 'global',
        visibleRegions: visibilityType === 'regional' ? regions : [],
      });
      void refreshThreads();
      return { threadId: id, threadName: name.trim() };
    },
    {
      draftKey: 'new channel',
      isNew: true,
      failureTitle: 'Error',
      failureMessage: 'Failed to create channel. Please try again.',
      then: (channel) => navigation.replace('Conversation', { ...channel, threadType: 'channel' }),
    },
  );
  const channel = form.values!;
  const name = channel.name.trim();
  const isRegional = channel.visibilityType === 'regional';

  function create() {
    if (!user?.chatToken || !user.chatUserId) {
      return showAlert('Error', 'Chat session not available. Please log out and back in.');
    }
    if (isRegional && channel.regions.length === 0) {
      return showAlert('Error', 'Please select at least one region for this channel.');
    }
    void form.save();
  }

  return (
    <Screen
      header={
        <ScreenHeader
          title="Create Channel"
          onClose={() => navigation.goBack()}
          rightLabel="Create"
          onRightPress={create}
          rightDisabled={!name}
          rightBusy={form.isSaving}
        />
      }
    >
      <Column gap="lg">
        <FormField
          label="Channel Name *"
          placeholder="e.g., NYC Operations"
          {...form.field('name')}
          maxLength={50}
        />
        <FormField
          label="Description"
          placeholder="What is this channel for?"
          {...form.field('description')}
          maxLength={200}
          multiline
          numberOfLines={3}
        />
        <Column role="radiogroup" aria-label="Visibility Type" gap="sm">
          <Text size="label" weight="semiBold">
            Visibility Type *
          </Text>
          <Columns least={220} most={2} width="text" gapY={12}>
            {VISIBILITIES.map(({ value, ...card }) => (
              <ChoiceCard
                key={value}
                {...card}
                color="primary"
                isChosen={value === channel.visibilityType}
                onPress={() => form.set('visibilityType', value)}
              />
            ))}
          </Columns>
        </Column>
      </Column>
      {isRegional && (
        <Regions chosen={channel.regions} onChange={(regions) => form.set('regions', regions)} />
      )}
    </Screen>
  );
}

function Regions({ chosen, onChange }: { chosen: string[]; onChange: (regions: string[]) => void }) {
  const states = useLoaded(usStates());
  return (
    <Column gap="sm">
      <Text size="label" weight="semiBold">
        {`Select Regions (${chosen.length} selected)`}
      </Text>
      {states.failed && <ErrorState onRetry={states.refresh} retrying={states.isRefreshing} />}
      <Row wrap gap="sm">
        {states.data?.map(({ id, name }) => (
          <Chip
            key={id}
            role="checkbox"
            label={name}
            icon={chosen.includes(id) ? 'checkmark' : undefined}
            selected={chosen.includes(id)}
            onPress={() => onChange(toggled(chosen, id))}
          />
        ))}
      </Row>
    </Column>
  );
}
