import { useNavigation } from '@react-navigation/native';
import { memo } from 'react';

import type { EventFacts } from '@/api/events/facts';
import { mayOpenEventChats } from '@/api/scheduling/rights';
import { Section } from '@/components/basics/SectionTitle';
import { TextButton } from '@/components/basics/TextButton';
import { EventChatList } from '@/components/chat/EventChatList';
import { useAuth } from '@/contexts/session/AuthProvider';

import { titleOf } from './EventHead';

export const EventChats = memo(function EventChats({ event }: { event: EventFacts }) {
  const { navigate } = useNavigation();
  const mayOpen = mayOpenEventChats(useAuth().userProfile);
  const { hostedId: eventId } = event;
  return (
    <Section
      title="Event Chats"
      action={
        mayOpen && (
          <TextButton
            label="New Chat"
            onPress={() =>
              navigate('CreateGroup', { initialGroupType: 'event', eventId, eventName: titleOf(event) })
            }
          />
        )
      }
    >
      <EventChatList
        supabaseEventId={eventId}
        onPressChat={({ threadId, name }) =>
          navigate('Conversation', { threadId, threadName: name, threadType: 'event' })
        }
      />
    </Section>
  );
});
