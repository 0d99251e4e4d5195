import { FlashList, type FlashListRef, type ListRenderItem } from '@shopify/flash-list';
import {
  useCallback,
  useEffect,
  useEffectEvent,
  useMemo,
  useRef,
  useState,
  type ReactElement,
  type ReactNode,
} from 'react';
import { View, type NativeScrollEvent, type NativeSyntheticEvent } from 'react-native';

import { sayAloud } from '@/services/device/sayAloud';
import { spacing } from '@/theme/tokens';

import { Column } from '../basics/Box';
import { MeasuredCell } from '../lists/MeasuredCell';

import { DateDivider } from './DateDivider';
import { buildListItems, type ConversationListItem, type ListedMessage } from './listItems';
import { ScrollToBottomFab } from './ScrollToBottomFab';
import { SystemEventPill } from './SystemEventPill';

const SCROLL_EVENTS_MS = 64;
/** Further away from the newest message than this one is reading older ones. */
const NEAR = 80;
const JUMPS_AFTER_MS = 500;
/** More than any screen holds. */
const MANY = 30;

export type MessageItem<Message extends ListedMessage> = Extract<
  ConversationListItem<Message>,
  { kind: 'message' }
>;

type Row<Message extends ListedMessage> =
  ConversationListItem<Message> | { kind: 'start'; id: 'start'; start: ReactElement };

interface MessageListProps<Message extends ListedMessage> {
  /** In any order. */
  messages: readonly Message[];
  /** Keep its identity, or every row is drawn anew. */
  renderMessage: (item: MessageItem<Message>) => ReactElement;
  /** Above the oldest message, or over the first ones while there are more to come. */
  start?: ReactElement;
  /** Older ones are still to come above these. */
  awaitsOlder?: boolean;
  /** Loads what is older. */
  onStartReached?: () => void;
  /** Whose new messages bring the list back to its end. */
  currentUserId?: string;
  /** Brought into view once it is there. */
  initialMessageId?: string;
}

/** A conversation, of which only what is in sight is drawn. It opens at its newest message and stays with it. */
export function MessageList<Message extends ListedMessage>({
  messages,
  renderMessage,
  start,
  awaitsOlder = false,
  onStartReached,
  currentUserId,
  initialMessageId,
}: MessageListProps<Message>) {
  const list = useRef<FlashListRef<Row<Message>>>(null);
  const items = useMemo(() => buildListItems(messages), [messages]);
  const isCut = awaitsOlder && messages.length >= MANY;
  const rows = useMemo(() => rowsOf(items, start, isCut), [items, start, isCut]);
  const [isAway, setAway] = useState(false);
  const isAtEnd = useRef(true);
  const offset = useRef(0);

  const showNewest = useCallback((animated: boolean) => void list.current?.scrollToEnd({ animated }), []);
  const keepNewest = useCallback(() => {
    if (isAtEnd.current) showNewest(false);
  }, [showNewest]);
  useOwnNewest(items, currentUserId, () => showNewest(true));
  useNewestAloud(items, currentUserId);
  useJump(items, initialMessageId, (item) => {
    isAtEnd.current = false;
    void list.current?.scrollToItem({ item, animated: true, viewPosition: 0.5 });
  });

  const renderItem: ListRenderItem<Row<Message>> = useCallback(
    ({ item }) => {
      if (item.kind === 'start') return item.start;
      if (item.kind === 'date') return <DateDivider dateString={item.date} />;
      return item.kind === 'system' ? <SystemEventPill text={item.text} /> : renderMessage(item);
    },
    [renderMessage],
  );

  function follow({ nativeEvent }: NativeSyntheticEvent<NativeScrollEvent>) {
    const { contentSize, contentOffset, layoutMeasurement } = nativeEvent;
    const distance = contentSize.height - layoutMeasurement.height - contentOffset.y;
    // Many new messages also take the end far away. Only who scrolls up has left it.
    if (distance <= NEAR) isAtEnd.current = true;
    else if (contentOffset.y < offset.current) isAtEnd.current = false;
    offset.current = contentOffset.y;
    setAway(distance > NEAR);
  }

  return (
    <View style={{ flex: 1 }}>
      <FlashList
        ref={list}
        testID="messages"
        data={rows}
        keyExtractor={keyOf}
        getItemType={kindOf}
        renderItem={renderItem}
        CellRendererComponent={MeasuredCell}
        ListHeaderComponent={isCut ? <OverFirstRows day={firstDay(items)}>{start}</OverFirstRows> : null}
        ListHeaderComponentStyle={{ zIndex: 1 }}
        onStartReached={onStartReached}
        onStartReachedThreshold={1}
        maintainVisibleContentPosition={FROM_THE_END}
        onLayout={keepNewest}
        onContentSizeChange={keepNewest}
        onScroll={follow}
        scrollEventThrottle={SCROLL_EVENTS_MS}
        showsVerticalScrollIndicator={false}
        keyboardShouldPersistTaps="handled"
        contentContainerStyle={{ paddingBottom: spacing.sm }}
      />
      <ScrollToBottomFab visible={isAway && items.length > 0} onPress={() => showNewest(true)} />
    </View>
  );
}

const FROM_THE_END = { startRenderingFromBottom: true, autoscrollToBottomThreshold: 0.2 };
const keyOf = ({ id }: { id: string }) => id;
const kindOf = ({ kind }: { kind: string }) => kind;

/**
 * When older messages come, the list holds the first row in sight where it is. So no row may change or go by then: a day's
 * label would go up, and the oldest message may prove to follow another of its sender.
 */
function rowsOf<Message extends ListedMessage>(
  items: ConversationListItem<Message>[],
  start: ReactElement | undefined,
  isCut: boolean,
): Row<Message>[] {
  if (isCut) return items.slice(2);
  return start ? [{ kind: 'start', id: 'start', start }, ...items] : items;
}

/** Of the first message that is left. */
const firstDay = (items: ConversationListItem[]) =>
  items.slice(0, 3).reduce((day, item) => (item.kind === 'date' ? item.date : day), '');

/** Takes no room of its own: the messages would move up when it goes. */
function OverFirstRows({ day, children }: { day: string; children: ReactNode }) {
  return (
    <View style={{ height: 0 }}>
      <Column background="background" style={{ position: 'absolute', top: 0, left: 0, right: 0 }}>
        {children}
        <DateDivider dateString={day} />
      </Column>
    </View>
  );
}

function useOwnNewest(items: ConversationListItem[], currentUserId: string | undefined, show: () => void) {
  const newest = items.at(-1);
  const ownNewest =
    newest?.kind === 'message' && newest.message.senderId === currentUserId ? newest.id : null;
  const isFirst = useRef(true);
  const tell = useEffectEvent(show);
  useEffect(() => {
    if (ownNewest && !isFirst.current) tell();
    isFirst.current = false;
  }, [ownNewest]);
}

/** Whoever hears the conversation is told what the others write while it is open. */
function useNewestAloud(items: ConversationListItem[], currentUserId: string | undefined) {
  const last = items.at(-1);
  const newest = last?.kind === 'message' ? last.message : null;
  const heard = useRef<ListedMessage>(null);
  const follow = useEffectEvent(() => {
    const before = heard.current;
    heard.current = newest;
    if (!before || !newest || Date.parse(newest.createdDate) <= Date.parse(before.createdDate)) return;
    const isOwn = ({ senderId }: ListedMessage) => senderId === currentUserId;
    // One's own has another sender once the server has it.
    if (!isOwn(newest) && !(isOwn(before) && before.text === newest.text)) sayAloud(newest.text);
  });
  const id = newest?.id;
  useEffect(() => {
    if (id) follow();
  }, [id]);
}

function useJump<Item extends ConversationListItem>(
  items: Item[],
  messageId: string | undefined,
  jump: (item: Item) => void,
) {
  const target = messageId && items.find(({ kind, id }) => kind === 'message' && id === messageId);
  const isThere = Boolean(target);
  const go = useEffectEvent(() => target && jump(target));
  useEffect(() => {
    if (!isThere) return;
    const timer = setTimeout(() => go(), JUMPS_AFTER_MS);
    return () => clearTimeout(timer);
  }, [isThere, messageId]);
}
