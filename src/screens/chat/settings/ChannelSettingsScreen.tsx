import { useNavigation } from '@react-navigation/native';
import { useState } from 'react';

import { updateChannel } from '@/api/chat/channels';
import { channelDetails } from '@/api/chat/reads';
import type { ChannelDetails } from '@/api/chat/types';
import { Text } from '@/components/basics/Text';
import { FormField } from '@/components/fields/FormField';
import { useForm } from '@/components/forms/useForm';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { EmptyState } from '@/components/states/EmptyState';
import { NotLoaded } from '@/components/states/NotLoaded';
import { useLoaded, type Loaded } from '@/contexts/data/useLoaded';
import { useAuth } from '@/contexts/session/AuthProvider';
import { formatDayLocally } from '@/lib/time/days';
import type { ScreenProps } from '@/lib/navigation/routes';
import { showAlert } from '@/services/alert';

import type { ChatRoutes } from '../routes';
import { ArchiveSection } from './ArchiveSection';
import { AudienceSections } from './AudienceSections';
import { ChannelHeading } from './ChannelHeading';
import { MembersSection } from './MembersSection';
import { SettingsSection } from './SettingsSection';
import { useChannelChange } from './useChannelChange';

export function ChannelSettingsScreen({ route, navigation }: ScreenProps<ChatRoutes, 'ChannelSettings'>) {
  const loaded = useLoaded(channelDetails(route.params.threadId));
  if (loaded.data) return <Settings {...loaded} channel={loaded.data} />;
  return (
    <Screen header={<ScreenHeader title="Channel Settings" onClose={() => navigation.goBack()} />}>
      <NotLoaded {...loaded} empty={<EmptyState icon="megaphone-outline" title="Channel not found" />} />
    </Screen>
  );
}

interface SettingsProps extends Omit<Loaded<unknown>, 'data'> {
  channel: ChannelDetails;
}

function Settings({ channel, ...loaded }: SettingsProps) {
  const navigation = useNavigation();
  const userId = useAuth().user?.chatUserId;
  const [wantsToEdit, setEditing] = useState(false);
  const change = useChannelChange();
  const isAdmin = channel.members.some(({ id, role }) => id === userId && role === 'admin');
  const form = useForm(
    { name: channel.name, description: channel.description ?? '' },
    async (changes) => {
      await updateChannel(channel.id, trimmed(changes));
      await change.announce();
    },
    {
      draftKey: `settings of ${channel.id}`,
      failureTitle: 'Error',
      failureMessage: 'Failed to save changes.',
    },
  );
  const { name } = form.values!;
  const isEditing = wantsToEdit || form.hasChanges;

  async function save() {
    if (form.hasChanges && !name.trim()) return showAlert('Error', 'Channel name cannot be empty.');
    if (!form.hasChanges || (await form.save())) setEditing(false);
  }

  return (
    <Screen
      {...loaded}
      header={
        <ScreenHeader
          title="Channel Settings"
          onClose={() => navigation.goBack()}
          rightLabel={isEditing ? 'Save' : 'Edit'}
          onRightPress={isAdmin ? () => (isEditing ? void save() : setEditing(true)) : undefined}
          rightBusy={form.isSaving}
        />
      }
    >
      <ChannelHeading channel={channel} isAdmin={isAdmin} change={change}>
        {isEditing ? (
          <FormField
            label="Name"
            autoFocus
            {...form.field('name')}
            // Groups can get a longer name when they are made, and keep it.
            maxLength={Math.max(50, channel.name.length)}
          />
        ) : (
          <Text size="headline" weight="bold" align="center" heading={2}>
            {channel.name}
          </Text>
        )}
      </ChannelHeading>
      <SettingsSection title="Description">
        {isEditing ? (
          <FormField
            label="Description"
            hidesLabel
            placeholder="Add a description..."
            {...form.field('description')}
            maxLength={500}
            multiline
          />
        ) : (
          <Text color={channel.description ? 'textPrimary' : 'textQuiet'}>
            {channel.description || 'No description set'}
          </Text>
        )}
      </SettingsSection>
      <AudienceSections channel={channel} isAdmin={isAdmin} change={change} />
      <MembersSection channel={channel} isAdmin={isAdmin} change={change} />
      {channel.createdAt !== '' && (
        <SettingsSection title="Info">
          <Text>{`Created ${formatDayLocally(channel.createdAt, '1/5/2026')}`}</Text>
        </SettingsSection>
      )}
      <ArchiveSection channel={channel} change={change} />
    </Screen>
  );
}

function trimmed(changes: { name?: string; description?: string }) {
  return { name: changes.name?.trim(), description: changes.description?.trim() };
}
