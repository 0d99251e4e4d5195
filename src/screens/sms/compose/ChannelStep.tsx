/*
 * Lists the teams from which the user may send a text, and reports the chosen one by its tag. It
 * keeps no state: the choice and the recipient come from the compose screen, which moves to the
 * next step as soon as a team is pressed.
 */
import { Row } from '@/components/basics/Box';
import { IconButton } from '@/components/basics/IconButton';
import { Text } from '@/components/basics/Text';
import { ChoiceCard } from '@/components/fields/ChoiceCard';
import { LoadingState } from '@/components/states/LoadingState';
import { useChatTab } from '@/contexts/chat/ChatTabProvider';

import type { Recipient } from './RecipientStep';

interface ChannelStepProps {
  /**
   * Empty until a team has been chosen. The hint then shows "[...]" where the tag will be.
   */
  chosen: string;
  recipient: Recipient;
  /** Returns to the choice of the recipient. */
  onClear: () => void;
  onChoose: (tag: string) => void;
}

/** Chooses the team that sends the text. The answer goes to this team too. */
export function ChannelStep({ chosen, recipient, onClear, onChoose }: ChannelStepProps) {
  // Without a list of channels the loading state is shown. An empty list counts as loaded and
  // shows no cards.
  const { visibleSmsChannels: channels } = useChatTab();
  return (
    <>
      <Text size="title" weight="semiBold" heading={2}>
        Send from which group?
      </Text>
      <Text color="textSecondary">{`The recipient will see [${chosen || '...'}] before your message`}</Text>
      <Row gap="sm">
        <Text fill weight="medium">{`To: ${recipient.name}`}</Text>
        <IconButton icon="close" label="Choose someone else" onPress={onClear} />
      </Row>
      {!channels && <LoadingState />}
      {channels?.map(({ tag, label }) => (
        <ChoiceCard
          key={tag}
          title={`#${tag}`}
          hint={label}
          isChosen={tag === chosen}
          onPress={() => onChoose(tag)}
        />
      ))}
    </>
  );
}
