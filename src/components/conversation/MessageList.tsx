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
/** A reader who is further away from the newest message than this is reading older ones. */
const NEAR = 80;
const JUMPS_AFTER_MS = 500;
/** More messages than usually fit on a screen. */
const MANY = 30;

export type MessageItem<Message extends ListedMessage> = Extract<
  ConversationListItem<Message>,
  { kind: 'message' }
>;

type Row<Message extends ListedMessage> =
  ConversationListItem<Message> | { kind: 'start'; id: 'start'; start: ReactElement };

interface MessageListProps<Message extends ListedMessage> {
  /** The messages, in any order. */
  messages: readonly Message[];
  /** This must stay the same function from one render to the next, or every row is drawn again. */
  renderMessage: (item: MessageItem<Message>) => ReactElement;
  /** Shown above the oldest message. */
  start?: ReactElement;
  /** Older messages are still to be loaded. */
  awaitsOlder?: boolean;
  /** Loads older messages. */
  onStartReached?: () => void;
  /** The user. A new message of their own scrolls the list to its end. */
  currentUserId?: string;
  /** The list scrolls to this message once it is loaded. */
  initialMessageId?: string;
}

/**
 * A conversation, of which only the rows in or near sight are drawn. It opens at its newest message, and follows new ones
 * unless the reader has scrolled up.
 */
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
  const lastEnd = useRef(0);
  const isJumping = useRef(false);

  const showNewest = useCallback((animated: boolean) => void list.current?.scrollToEnd({ animated }), []);
  const keepNewest = useCallback(() => {
    if (isAtEnd.current && !isJumping.current) showNewest(false);
  }, [showNewest]);
  useOwnNewest(items, currentUserId, () => showNewest(true));
  useNewestAloud(items, currentUserId);
  useJump(items, initialMessageId, async (item) => {
    // On the way, rows that turn out smaller than estimated can bring the list to its end. It must not stay there.
    isJumping.current = true;
    await list.current?.scrollToIndex({ index: rows.indexOf(item), animated: true, viewPosition: 0.5 });
    isJumping.current = false;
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
    const end = contentSize.height - layoutMeasurement.height;
    const isNear = end - contentOffset.y <= NEAR;
    // The end also moves away when many messages come at once, and the list moves up a little when rows turn out smaller
    // than estimated. Only a reader who scrolls up has left the end.
    if (isNear) lastEnd.current = end;
    if (isNear || contentOffset.y < lastEnd.current - NEAR) isAtEnd.current = isNear;
    setAway(!isNear);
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
 * The rows to draw. When older messages are loaded, the list keeps the first visible row where it is, so that row must not
 * change. The first two rows would: the day's label moves up, and the oldest message may turn out to follow another one of
 * its sender. So `isCut` leaves them out.
 */
function rowsOf<Message extends ListedMessage>(
  items: ConversationListItem<Message>[],
  start: ReactElement | undefined,
  isCut: boolean,
): Row<Message>[] {
  if (isCut) return items.slice(2);
  return start ? [{ kind: 'start', id: 'start', start }, ...items] : items;
}

/** The day of the first message that isn't left out. */
const firstDay = (items: ConversationListItem[]) =>
  items.slice(0, 3).reduce((day, item) => (item.kind === 'date' ? item.date : day), '');

/** Lies over the first rows without taking any room, or the messages would move up when it disappears. */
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

/** Lets screen readers read out what others write while the conversation is open. */
function useNewestAloud(items: ConversationListItem[], currentUserId: string | undefined) {
  const last = items.at(-1);
  const newest = last?.kind === 'message' ? last.message : null;
  const heard = useRef<ListedMessage>(null);
  const follow = useEffectEvent(() => {
    const before = heard.current;
    heard.current = newest;
    if (!before || !newest || Date.parse(newest.createdDate) <= Date.parse(before.createdDate)) return;
    const isOwn = ({ senderId }: ListedMessage) => senderId === currentUserId;
    // The user's own message may come back from the server with another sender id. It isn't read out either.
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
