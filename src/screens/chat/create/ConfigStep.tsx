import type { EventChatMode } from '@/api/chat/types';
import { eventStaffCount } from '@/api/shifts/eventStaff';
import { Column } from '@/components/basics/Box';
import { Card } from '@/components/basics/Card';
import { Icon, type IconName } from '@/components/basics/Icon';
import { Text } from '@/components/basics/Text';
import { ChoiceCard } from '@/components/fields/ChoiceCard';
import { FormField } from '@/components/fields/FormField';
import { Columns } from '@/components/screen/Columns';
import { useLoaded } from '@/contexts/data/useLoaded';
import { countOf } from '@/lib/text/countOf';

import { choose, type GroupDraft } from './groupDraft';
import { StepTitle } from './StepTitle';

const MODES: { value: EventChatMode; title: string; icon: IconName; hint: string }[] = [
  {
    value: 'all_staff',
    title: 'All Staff',
    icon: 'people-outline',
    hint: 'Auto-syncs assigned providers',
  },
  {
    value: 'custom_ops',
    title: 'Custom Ops',
    icon: 'settings-outline',
    hint: 'You pick & manage members',
  },
];

const SAMPLE_NAMES = {
  event: 'e.g., Summer Fest – All Staff',
  venue: 'e.g., Main Stage Group',
  private: 'e.g., Supervisor Chat',
};

interface ConfigStepProps {
  draft: GroupDraft;
  onChange: (draft: GroupDraft) => void;
}

export function ConfigStep({ draft, onChange }: ConfigStepProps) {
  return (
    <Column gap="lg">
      <StepTitle title="Name & details" />
      <FormField
        label="Group Name *"
        placeholder={SAMPLE_NAMES[draft.type!]}
        value={draft.name}
        onChangeText={(name) => onChange({ ...draft, name, isAutoNamed: false })}
        maxLength={80}
      />
      {draft.type === 'event' ? (
        <Column gap="md">
          <Column gap="sm" role="radiogroup" aria-label="Chat Mode">
            <Text size="label" weight="semiBold">
              Chat Mode *
            </Text>
            <Columns least={220} most={2} width="text" gapY={12}>
              {MODES.map(({ value, ...card }) => (
                <ChoiceCard
                  key={value}
                  {...card}
                  color="primary"
                  isChosen={value === draft.mode}
                  onPress={() => onChange(choose(draft, { mode: value }))}
                />
              ))}
            </Columns>
          </Column>
          <Card isRow gap="sm" align="start">
            <Icon name="information-circle-outline" color="iconSecondary" />
            <Column fill gap="xs">
              {draft.mode === 'all_staff' ? (
                <>
                  <Text size="label">
                    Members are managed automatically. Providers are added and removed as shifts change.
                  </Text>
                  <AssignedCount eventId={draft.event!.id} />
                </>
              ) : (
                <Text size="label">
                  {"You control the roster. You're already included — add others now or from settings later."}
                </Text>
              )}
            </Column>
          </Card>
        </Column>
      ) : (
        <FormField
          label="Description"
          placeholder="What is this group for?"
          value={draft.description}
          onChangeText={(description) => onChange({ ...draft, description })}
          maxLength={200}
          multiline
          numberOfLines={3}
        />
      )}
    </Column>
  );
}

/** Shows nothing if the count doesn't load: the server itself counts the providers whom it adds. */
function AssignedCount({ eventId }: { eventId: string }) {
  const { data: count, failed } = useLoaded(eventStaffCount(eventId));
  if (failed) return null;
  return (
    <Text size="label" color="textSecondary" aria-live="polite">
      {count === undefined ? 'Loading current count…' : `${countOf(count, 'provider')} currently assigned`}
    </Text>
  );
}
