import { useNavigation, useRoute, type RouteProp } from '@react-navigation/native';
import { useRef, useState } from 'react';
import { FlatList, RefreshControl, ScrollView } from 'react-native';

import type { EventActivityAck, EventActivityEntry } from '@/api/dispatch/activityLog';
import { Column, Row } from '@/components/basics/Box';
import { Chip } from '@/components/basics/Chip';
import { Icon } from '@/components/basics/Icon';
import { SectionTitle } from '@/components/basics/SectionTitle';
import { Text } from '@/components/basics/Text';
import { Touchable } from '@/components/basics/Touchable';
import { useColor } from '@/components/basics/useColor';
import { NoteBar } from '@/components/forms/NoteBar';
import { SHOWS_SCROLL_BAR } from '@/components/lists/scrollBar';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { EmptyState } from '@/components/states/EmptyState';
import { NotLoaded } from '@/components/states/NotLoaded';
import { OldDataLine } from '@/components/states/OldDataLine';
import { colors, spacing } from '@/theme/tokens';

import type { DispatchRoutes } from '../routes';

import { toLines, type LogDay, type LogLine } from './activityDays';
import { ActivityEntryRow } from './ActivityEntryRow';
import { useActivityLog } from './useActivityLog';

const NOBODY: readonly EventActivityAck[] = [];

export function EventActivityLogScreen() {
  const navigation = useNavigation();
  const { eventId, eventName } = useRoute<RouteProp<DispatchRoutes, 'EventActivityLog'>>().params;
  const { log, userId, toggleAck, ...state } = useActivityLog(eventId);
  const [showsSystem, setShowsSystem] = useState(true);
  const list = useRef<FlatList<LogLine>>(null);
  const spinner = useColor('textSecondary');

  const entries = log?.entries ?? [];
  const { lines, days } = toLines(showsSystem ? entries : entries.filter(isManual));
  const acks = byEntry(log?.acks ?? []);

  return (
    <Screen
      scroll={false}
      header={
        <ScreenHeader title="Event Activity Log" subtitle={eventName} onBack={() => navigation.goBack()} />
      }
      footer={
        log && (
          <NoteBar
            placeholder="Add event log entry..."
            sendLabel="Send entry"
            draftKey={`event-log:${eventId}`}
            onSend={state.add}
          />
        )
      }
    >
      <OldDataLine since={state.oldSince} />
      {(days.length > 1 || !entries.every(isManual)) && (
        <FilterBar
          days={days}
          onDay={({ line }) => list.current?.scrollToIndex({ index: line, animated: true })}
          showsSystem={showsSystem}
          onToggleSystem={() => setShowsSystem(!showsSystem)}
        />
      )}
      <FlatList
        ref={list}
        data={lines}
        keyExtractor={(line, index) => ('entry' in line ? line.entry.id : `${line.day} ${index}`)}
        renderItem={({ item: line }) =>
          'entry' in line ? (
            <ActivityEntryRow
              entry={line.entry}
              acks={acks.get(line.entry.id) ?? NOBODY}
              isAcknowledged={Boolean(acks.get(line.entry.id)?.some(({ user_id }) => user_id === userId))}
              onToggle={toggleAck}
            />
          ) : (
            <Column style={{ paddingTop: spacing.sm }}>
              <SectionTitle title={line.label} />
            </Column>
          )
        }
        // Days further down haven't been measured yet, so the list first scrolls near the chosen day, then exactly there.
        onScrollToIndexFailed={({ index, averageItemLength }) => {
          list.current?.scrollToOffset({ offset: index * averageItemLength, animated: false });
          setTimeout(() => list.current?.scrollToIndex({ index, animated: true }), 100);
        }}
        ListEmptyComponent={
          log ? <EmptyState icon="clipboard-outline" title="No entries yet" /> : <NotLoaded {...state} />
        }
        refreshControl={
          <RefreshControl refreshing={state.isRefreshing} onRefresh={state.refresh} tintColor={spinner} />
        }
        contentContainerStyle={{ flexGrow: 1, gap: spacing.sm, padding: spacing.md }}
      />
    </Screen>
  );
}

const isManual = ({ source }: EventActivityEntry) => source !== 'system';

function byEntry(acks: readonly EventActivityAck[]): Map<string, EventActivityAck[]> {
  const found = new Map<string, EventActivityAck[]>();
  for (const ack of acks) {
    const others = found.get(ack.entry_id);
    if (others) others.push(ack);
    else found.set(ack.entry_id, [ack]);
  }
  return found;
}

interface FilterBarProps {
  days: LogDay[];
  onDay: (day: LogDay) => void;
  showsSystem: boolean;
  onToggleSystem: () => void;
}

function FilterBar({ days, onDay, showsSystem, onToggleSystem }: FilterBarProps) {
  const ink = showsSystem ? colors.white : 'textSecondary';
  return (
    <Column padX="md" style={{ paddingTop: spacing.sm }}>
      {days.length > 1 && (
        <ScrollView horizontal showsHorizontalScrollIndicator={SHOWS_SCROLL_BAR} style={{ flexGrow: 0 }}>
          <Row gap="sm">
            {days.map((day) => (
              <Chip
                key={day.key}
                small
                role="button"
                label={day.label}
                selected={false}
                onPress={() => onDay(day)}
              />
            ))}
          </Row>
        </ScrollView>
      )}
      <Row>
        <Touchable onPress={onToggleSystem}>
          <Row
            gap={6}
            padX={12}
            background={showsSystem ? colors.hvBlue : 'surface'}
            border={showsSystem ? colors.hvBlue : 'inputBorder'}
            style={{ minHeight: 38, borderRadius: 99 }}
          >
            <Icon name={showsSystem ? 'eye-off-outline' : 'eye-outline'} size={16} color={ink} />
            <Text shrink size="note" weight="semiBold" color={ink}>
              {`${showsSystem ? 'Hide' : 'Show'} unit activity`}
            </Text>
          </Row>
        </Touchable>
      </Row>
    </Column>
  );
}
