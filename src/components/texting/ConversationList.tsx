import { useNavigation } from '@react-navigation/native';
import { useCallback, useState } from 'react';
import { GestureHandlerRootView } from 'react-native-gesture-handler';

import { smsConversations, type ConversationFilter, type SmsConversation } from '@/api/texting/conversations';
import { useChatTab } from '@/contexts/chat/ChatTabProvider';
import { usePages } from '@/contexts/data/usePages';
import { useSearchPause } from '@/contexts/data/useSearchPause';
import { toggledIn } from '@/lib/toggled';
import { feel } from '@/services/device/feel';

import { Column } from '../basics/Box';
import { SearchField } from '../fields/SearchField';
import { useSending } from '../forms/useSending';
import { LoadedList } from '../lists/LoadedList';
import { TabSelector } from '../screen/TabSelector';
import { EmptyState } from '../states/EmptyState';

import { ConversationRow } from './ConversationRow';
import { SelectionBar } from './SelectionBar';
import { useConversationMarks } from './useConversationMarks';

/**
 * The conversations of a channel. They can be searched and filtered, and be snoozed or resolved one by one or many at once.
 */
export function ConversationList({ channelTag }: { channelTag: string }) {
  const { navigate } = useNavigation();
  const [filter, setFilter] = useState<ConversationFilter>('all');
  const [text, setText] = useState('');
  const search = useSearchPause(text);
  const list = usePages(smsConversations(channelTag, filter, search));
  const marks = useConversationMarks(channelTag);
  const [selected, setSelected] = useState<ReadonlySet<string> | null>(null);
  const { isSending, run } = useSending();

  function press(phone: string) {
    if (!selected) return navigate('SmsThread', { channelTag, phoneNumber: phone });
    setSelected(toggledIn(selected, phone));
  }
  const select = useCallback((phone: string) => {
    setSelected(new Set([phone]));
    feel('medium');
  }, []);
  /** If the user chooses no time for a snooze, the selection stays. */
  const doWithSelected = (act: typeof marks.resolveAll | typeof marks.snoozeAll) =>
    run(async () => {
      const shown = [...selected!].map(
        (phoneNumber) => list.data?.find((one) => one.phoneNumber === phoneNumber) ?? { phoneNumber },
      );
      if ((await act(shown)) !== false) setSelected(null);
    });

  return (
    <GestureHandlerRootView style={{ flex: 1 }}>
      <LoadedList<SmsConversation>
        {...list}
        isCard
        keyOf={({ phoneNumber }) => phoneNumber}
        renderItem={(conversation) => (
          <ConversationRow
            conversation={conversation}
            isSelected={selected?.has(conversation.phoneNumber)}
            onPress={press}
            onLongPress={select}
            marks={marks}
          />
        )}
        empty={
          search ? (
            <EmptyState
              icon="chatbox-outline"
              title="No matching conversations"
              message="Try a different name, number, or message"
            />
          ) : (
            <EmptyState
              icon="chatbox-outline"
              title="No SMS conversations"
              message={`Messages in #${channelTag} will appear here`}
            />
          )
        }
      >
        <Column gap="md">
          <SearchField value={text} onChangeText={setText} placeholder="Search SMS conversations..." />
          <Filters channelTag={channelTag} filter={filter} onChange={setFilter} />
          {selected && (
            <SelectionBar
              count={selected.size}
              isBusy={isSending}
              onSnooze={() => void doWithSelected(marks.snoozeAll)}
              onResolve={() => void doWithSelected(marks.resolveAll)}
              onClose={() => setSelected(null)}
            />
          )}
        </Column>
      </LoadedList>
    </GestureHandlerRootView>
  );
}

interface FiltersProps {
  channelTag: string;
  filter: ConversationFilter;
  onChange: (filter: ConversationFilter) => void;
}

function Filters({ channelTag, filter, onChange }: FiltersProps) {
  const channel = useChatTab().visibleSmsChannels?.find(({ tag }) => tag === channelTag);
  const count = (number: number | undefined) => (number === undefined ? '' : ` (${number})`);
  return (
    <TabSelector
      activeTab={filter}
      onTabPress={(key) => onChange(key as ConversationFilter)}
      tabs={[
        { key: 'all', label: 'All' },
        { key: 'unresolved', label: `Unresolved${count(channel?.unresolvedCount)}` },
        { key: 'snoozed', label: `Snoozed${count(channel?.snoozedCount)}` },
      ]}
    />
  );
}
