import { useState, type ReactNode } from 'react';
import { View } from 'react-native';

import { createChannel } from '@/api/chat/channels';
import { createEventChat } from '@/api/chat/eventChats';
import { Column, Row } from '@/components/basics/Box';
import { Button } from '@/components/basics/Button';
import type { IconName } from '@/components/basics/Icon';
import { useColor } from '@/components/basics/useColor';
import { ChoiceCard } from '@/components/fields/ChoiceCard';
import { useSave } from '@/components/forms/useSave';
import { UserSearchPicker } from '@/components/people/UserSearchPicker';
import { Columns } from '@/components/screen/Columns';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { useChat } from '@/contexts/chat/ChatProvider';
import { useAuth } from '@/contexts/session/AuthProvider';
import type { ScreenProps } from '@/lib/navigation/routes';
import { showAlert } from '@/services/alert';
import { tint } from '@/theme/tint';
import { spacing } from '@/theme/tokens';

import type { ChatRoutes } from '../routes';
import { ConfigStep } from './ConfigStep';
import { isComplete, newDraft, stepsOf, type GroupDraft, type GroupType, type Step } from './groupDraft';
import { EventStep, VenueStep } from './SourceSteps';
import { StepTitle } from './StepTitle';

const TYPES: { value: GroupType; title: string; icon: IconName; hint: string }[] = [
  {
    value: 'event',
    title: 'Event',
    icon: 'calendar-outline',
    hint: 'Tied to a specific event. Optional auto-sync of assigned staff.',
  },
  {
    value: 'venue',
    title: 'Venue',
    icon: 'business-outline',
    hint: 'Tied to one or more venues. Manual roster.',
  },
  {
    value: 'private',
    title: 'Private',
    icon: 'lock-closed-outline',
    hint: 'Hand-picked members only.',
  },
];

const WHO_SEES_IT: Record<GroupType, string> = {
  event: 'Only these members will have access.',
  venue: 'Optionally invite specific users.',
  private: 'Only added members will see this group.',
};

/** What each step still needs before the next one can open. */
const MISSING: Record<Step, string> = {
  type: 'Choose a type.',
  source: 'Choose one first.',
  config: 'Enter a name.',
  members: 'Add at least one person.',
};

export function CreateGroupScreen({ route, navigation }: ScreenProps<ChatRoutes, 'CreateGroup'>) {
  const preset = route.params;
  const { user } = useAuth();
  const { refreshThreads } = useChat();
  const [first] = useState(() => newDraft(preset));
  const [draft, setDraft] = useState(first);
  const steps = stepsOf(draft, preset);
  const [step, setStep] = useState<Step>(steps[0]!);
  const { save, isSending: isCreating } = useSave(
    async (id) => {
      await send(id, draft);
      void refreshThreads();
      return id;
    },
    {
      entry: [
        draft,
        (kept) => {
          setDraft(kept);
          setStep(steps[0]!);
        },
      ],
      draftKey: ['new group', ...Object.values(preset ?? {})].join(' '),
      isNew: true,
      failureTitle: 'Error',
      failureMessage: 'Failed to create group. Please try again.',
      then(threadId) {
        const isEvent = draft.type === 'event';
        navigation.replace('Conversation', {
          threadId,
          threadName: draft.name.trim(),
          threadType: isEvent ? 'event' : 'channel',
          channelType: isEvent ? draft.mode : draft.type!,
        });
      },
    },
  );

  const place = steps.indexOf(step);
  const isLast = place === steps.length - 1;
  const change = (changes: Partial<GroupDraft>) => setDraft((before) => ({ ...before, ...changes }));

  function chooseType(type: GroupType) {
    const next = { ...draft, type, isAutoNamed: true };
    setDraft(next);
    setStep(stepsOf(next, preset)[place + 1]!);
  }

  function create() {
    if (!user?.chatToken || !user.chatUserId || !draft.type) {
      return showAlert('Error', 'Chat session not available. Please log out and back in.');
    }
    if (!draft.name.trim()) return showAlert('Error', 'Please enter a group name.');
    void save();
  }

  const skip = skipLabel(step, draft);
  const frame = {
    header: (
      <>
        <ScreenHeader
          title="New Group"
          onBack={place > 0 ? () => setStep(steps[place - 1]!) : undefined}
          onClose={() => navigation.goBack()}
        />
        {steps.length > 1 && <Progress steps={steps.length} place={place} />}
      </>
    ),
    footer: (
      // The buttons stand side by side in wide windows, which leaves the step more room.
      <Columns least={340} most={skip ? 2 : 1} width="text" gapY={0}>
        <Button
          label={!isLast ? 'Next' : draft.type === 'event' ? 'Create Chat' : 'Create Group'}
          busy={isCreating}
          missing={!isComplete(step, draft) && MISSING[step]}
          onPress={isLast ? create : () => setStep(steps[place + 1]!)}
        />
        {skip && !isCreating && <Button kind="plain" label={skip} onPress={create} />}
      </Columns>
    ),
  };

  if (step === 'source' && draft.type === 'event') {
    return (
      <Screen {...frame} scroll={false}>
        <EventStep draft={draft} onChange={setDraft} />
      </Screen>
    );
  }
  const contents: Record<Step, ReactNode> = {
    type: <TypeStep chosen={draft.type} onChoose={chooseType} />,
    source: <VenueStep draft={draft} onChange={setDraft} />,
    config: <ConfigStep draft={draft} onChange={setDraft} />,
    members: (
      <Column gap="md">
        <StepTitle title="Add members" text={WHO_SEES_IT[draft.type!]} />
        <UserSearchPicker
          selectedUsers={draft.members}
          excludeIds={user?.chatUserId ? [user.chatUserId] : []}
          onSelectUser={(person) => change({ members: [...draft.members, person] })}
          onRemoveUser={(removed) => change({ members: draft.members.filter((one) => one.id !== removed) })}
        />
      </Column>
    ),
  };
  return <Screen {...frame}>{contents[step]}</Screen>;
}

function send(id: string, { type, event, venues, mode, name, description, members }: GroupDraft) {
  const memberIds = members.map((member) => member.id);
  if (type === 'event') {
    return createEventChat({
      id,
      name: name.trim(),
      eventId: event!.id,
      chatMode: mode,
      memberIds: mode === 'custom_ops' ? memberIds : [],
    });
  }
  return createChannel({
    id,
    name: name.trim(),
    description: description.trim() || undefined,
    visibilityType: type!,
    visibleVenues: type === 'venue' ? venues.map((venue) => venue.id) : [],
    memberIds,
  });
}

/** The label of the button that creates the group without choosing members. */
function skipLabel(step: Step, { type, mode }: GroupDraft): string | null {
  if (step === 'config' && type === 'event' && mode === 'custom_ops') return 'Skip — create with just me';
  return step === 'members' && type === 'venue' ? 'Skip — create empty' : null;
}

function TypeStep({ chosen, onChoose }: { chosen: GroupType | null; onChoose: (type: GroupType) => void }) {
  return (
    <Column gap="md" role="radiogroup" aria-label="Group type">
      <StepTitle title="Choose group type" text="Pick what kind of chat you're creating." />
      {TYPES.map(({ value, ...card }) => (
        <ChoiceCard
          key={value}
          {...card}
          color="primary"
          isChosen={value === chosen}
          onPress={() => onChoose(value)}
        />
      ))}
    </Column>
  );
}

function Progress({ steps, place }: { steps: number; place: number }) {
  const primary = useColor('primary');
  const ahead = useColor('divider');
  return (
    <Row
      gap="xs"
      accessible
      accessibilityLabel={`Step ${place + 1} of ${steps}`}
      background="surface"
      style={{ padding: spacing.md, paddingTop: spacing.sm }}
    >
      {Array.from({ length: steps }, (_, index) => (
        <View
          key={index}
          style={{
            flex: 1,
            height: 4,
            borderRadius: 2,
            backgroundColor: index === place ? primary : index < place ? tint(primary, '61') : ahead,
          }}
        />
      ))}
    </Row>
  );
}
