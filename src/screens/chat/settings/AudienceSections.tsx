import { useState } from 'react';

import { updateChannel } from '@/api/chat/channels';
import type { ChannelDetails } from '@/api/chat/types';
import { DIVISIONS } from '@/api/divisions';
import { usStates, type UsState } from '@/api/usStates';
import { Row } from '@/components/basics/Box';
import { Text } from '@/components/basics/Text';
import { useLoaded } from '@/contexts/data/useLoaded';
import { withCount } from '@/lib/text/countOf';

import { ChoicesSheet } from './ChoicesSheet';
import { SettingsSection } from './SettingsSection';
import type { ChannelChange } from './useChannelChange';

interface AudienceSectionsProps {
  channel: ChannelDetails;
  isAdmin: boolean;
  change: ChannelChange;
}

/** Who may see the channel: which divisions, and of which states. */
export function AudienceSections({ channel, isAdmin, change }: AudienceSectionsProps) {
  const [open, setOpen] = useState<'divisions' | 'regions' | null>(null);
  const isRegional = channel.visibilityType === 'regional';
  const isOpen = channel.type === 'channel' && (isRegional || channel.visibilityType === 'global');
  const { data: states = [] } = useLoaded(isRegional ? usStates() : null);
  const divisions = channel.divisionVisibility ?? [];
  const regions = channel.visibleRegions;
  const close = () => setOpen(null);
  const edit = (which: typeof open, label: string) =>
    isAdmin ? { icon: 'create-outline' as const, label, onPress: () => setOpen(which) } : undefined;

  async function save(changes: Parameters<typeof updateChannel>[1], fallback: string) {
    if (await change.apply(() => updateChannel(channel.id, changes), fallback)) close();
  }

  return (
    <>
      <SettingsSection
        title={withCount('Division Visibility', divisions.length)}
        action={edit('divisions', 'Edit divisions')}
      >
        <Names names={divisions} none={isOpen ? 'Visible to all divisions' : 'Only members see this group'} />
      </SettingsSection>
      {isRegional && (
        <SettingsSection
          title={`Visible Regions (${regions.length})`}
          action={edit('regions', 'Edit regions')}
        >
          <Names
            names={regions.map((id) => nameOf(id, states))}
            none="No regions set — visible to all users"
          />
        </SettingsSection>
      )}
      <ChoicesSheet
        isOpen={open === 'divisions'}
        title="Division Visibility"
        text="Pick the divisions allowed to see this channel. Leave all unchecked to make it visible to everyone (cross-division)."
        options={DIVISIONS}
        stored={divisions}
        saveLabel="Save Divisions"
        isSaving={change.isSaving}
        onSave={(divisionVisibility) => save({ divisionVisibility }, 'Failed to update divisions.')}
        onClose={close}
      />
      <ChoicesSheet
        isOpen={open === 'regions'}
        title="Visible Regions"
        text="Select which states/regions can see this channel. Users whose home state matches will be auto-joined."
        options={[...states]
          .sort((a, b) => a.name.localeCompare(b.name))
          .map(({ id, name, abbreviation }) => ({ value: id, label: name, note: abbreviation }))}
        stored={regions}
        searchHint="Search states..."
        countedAs="region"
        saveLabel="Save Regions"
        isSaving={change.isSaving}
        onSave={(visibleRegions) => save({ visibleRegions }, 'Failed to update regions.')}
        onClose={close}
      />
    </>
  );
}

function nameOf(id: string, states: UsState[]): string {
  return states.find((state) => state.id === id)?.name || `${id.slice(0, 8)}...`;
}

function Names({ names, none }: { names: string[]; none: string }) {
  if (names.length === 0) return <Text color="textQuiet">{none}</Text>;
  return (
    <Row wrap gap="sm">
      {names.map((name) => (
        <Row key={name} padX={12} background="card" border style={{ minHeight: 34, borderRadius: 99 }}>
          <Text size="label">{name}</Text>
        </Row>
      ))}
    </Row>
  );
}
