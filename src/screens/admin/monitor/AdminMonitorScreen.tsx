/*
 * Shows a live, read-only feed of audit events to users of a sufficient level. Events flow from
 * the feed hook into useStill, which separates those on display from those held back as news, and
 * both then pass through the same filter. A reader who has moved away in the list or opened a row
 * therefore isn't disturbed by arrivals, and gets a button that counts them instead. Rows keep no
 * state: the screen knows the one expanded id and each row reports its presses to it.
 */
import { memo, useState } from 'react';

import {
  actorLabel,
  AUDIT_KIND_COLORS,
  AUDIT_KIND_LABELS,
  AUDIT_SEVERITY_COLORS,
  filterAuditEvents,
  isOrphan,
  type AuditEvent,
} from '@/api/auditFeed';
import { Badge } from '@/components/basics/Badge';
import { Column, Disc, Row } from '@/components/basics/Box';
import { Card } from '@/components/basics/Card';
import { Chip } from '@/components/basics/Chip';
import { Text } from '@/components/basics/Text';
import { useTextRoom } from '@/components/basics/useTextRoom';
import { TextButton } from '@/components/basics/TextButton';
import { MIN_TOUCH_SIZE, Touchable } from '@/components/basics/Touchable';
import { SearchField } from '@/components/fields/SearchField';
import { LoadedList } from '@/components/lists/LoadedList';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { EmptyState } from '@/components/states/EmptyState';
import { LoadingState } from '@/components/states/LoadingState';
import { guardedFor } from '@/components/states/Guarded';
import { useHideSharedHeader } from '@/contexts/shell/useAppHeader';
import type { ScreenProps } from '@/lib/navigation/routes';
import { formatTimeWithSeconds24 } from '@/lib/time/time24';
import { openWebsite } from '@/services/website';

import type { AdminTools } from '../routes';
import { useAuditFeed } from './useAuditFeed';
import { useStill } from './useStill';

/**
 * The feed is wrapped by the guard, so its hooks, and with them the live connection, belong to a
 * component behind the access test.
 */
export const AdminMonitorScreen = guardedFor({
  feature: 'System Monitoring',
  // Only the level counts: 7 and above pass, 6 and below don't. The profile is ignored.
  test: (_profile, level) => level >= 7,
})(AuditFeed);

/** What people and the system do, as it happens. */
function AuditFeed({ navigation }: ScreenProps<AdminTools, 'AdminMonitor'>) {
  useHideSharedHeader();
  const feed = useAuditFeed();
  const [text, setText] = useState('');
  // Orphans start out hidden, so the count under the search field can be lower than the total
  // before anything is typed.
  const [hidesOrphans, setHidesOrphans] = useState(true);
  // Holds at most one id, so opening a row closes the one that was open before.
  const [expanded, setExpanded] = useState<string | null>(null);
  const [isAway, setAway] = useState(false);
  // The second argument is true while the list reports the reader away or a row is open. Without
  // it, new rows would push the text being read out of place.
  const { shown, news, showNews } = useStill(feed.data, isAway || expanded !== null);
  const filter = { text, hidesOrphans };
  // Left undefined until there are events to show, so the list can tell loading, with its
  // placeholder, from a filter that matches nothing.
  const events = shown && filterAuditEvents(shown, filter);
  // Filtered like the list, so the button promises only what will appear. If 5 events wait and 2
  // of them are hidden orphans, it says "Show 3 new"; if all are filtered out, the button gives
  // way to the count.
  const waiting = filterAuditEvents(news, filter).length;
  function refresh() {
    // The open row has to close first, because it would keep the list held and the reloaded events
    // would only be counted as news.
    setExpanded(null);
    feed.refresh();
  }
  // The screen's own scrolling is off because the list scrolls itself. In LoadedList, refresh and
  // data come after the spread feed on purpose: placed before it, they would be overwritten by the
  // unfiltered events and the plain refresh.
  return (
    <Screen
      scroll={false}
      header={
        <ScreenHeader
          title="System Monitoring"
          subtitle="Live audit feed (read-only)"
          onBack={navigation.goBack}
        />
      }
    >
      <Column gap="sm" padX="md" style={{ paddingTop: 12 }}>
        <SearchField placeholder="Filter…" value={text} onChangeText={setText} />
        <Row wrap gap="sm" justify="between" style={{ minHeight: MIN_TOUCH_SIZE }}>
          <Chip
            small
            role="checkbox"
            icon={hidesOrphans ? 'eye-off-outline' : 'eye-outline'}
            label={hidesOrphans ? 'Orphans hidden' : 'Show orphans'}
            accessibilityLabel="Hide orphans"
            selected={hidesOrphans}
            onPress={() => setHidesOrphans(!hidesOrphans)}
          />
          {waiting > 0 ? (
            <TextButton size="label" label={`Show ${waiting} new`} onPress={showNews} />
          ) : (
            events && (
              <Text size="label" color="textSecondary">
                {`${events.length} of ${shown.length} events`}
              </Text>
            )
          )}
        </Row>
      </Column>
      <LoadedList
        {...feed}
        refresh={refresh}
        data={events}
        isDense
        onAway={setAway}
        keyOf={({ id }) => id}
        renderItem={(event) => (
          <EventRow event={event} isExpanded={event.id === expanded} onToggle={setExpanded} />
        )}
        placeholder={<LoadingState label="Loading audit feed…" />}
        empty={<EmptyState icon="pulse-outline" title="No events match the current filter." />}
      />
    </Screen>
  );
}

interface EventRowProps {
  event: AuditEvent;
  isExpanded: boolean;
  /**
   * Receives the row's id to open it, or null to close it. The screen passes its state setter
   * directly, as React keeps that function the same between renders; a new arrow function each
   * time would defeat the memo.
   */
  onToggle: (id: string | null) => void;
}

/** Memoized, so that a new event doesn't draw all other rows again. */
const EventRow = memo(function EventRow({ event, isExpanded, onToggle }: EventRowProps) {
  // A kind that isn't in the tables still gets a badge: "webhook" would read "WEBHOOK" in the
  // secondary color. A missing kind is treated as an empty key so that the lookups stay valid.
  const kind = event.kind ?? '';
  const room = useTextRoom(90);
  // Set only for orphans, whose texts all turn quiet and whose action is also italic. For other
  // events it is undefined, which lets each text fall back to its own color.
  const faint = isOrphan(event) ? 'textQuiet' : undefined;
  // The details lie outside the touchable area, so pressing the trace link doesn't also collapse
  // the row.
  return (
    <Card pad={12} gap="xs">
      <Touchable aria-expanded={isExpanded} onPress={() => onToggle(isExpanded ? null : event.id)}>
        <Column gap="xs">
          <Row wrap gap="sm">
            <Badge
              label={AUDIT_KIND_LABELS[kind] ?? kind.toUpperCase()}
              tone={AUDIT_KIND_COLORS[kind] ?? 'textSecondary'}
            />
            <Disc
              size={9}
              background={(AUDIT_SEVERITY_COLORS[event.severity ?? ''] ?? 'textSecondary') as '#888888'}
            />
            <Text
              weight="semiBold"
              color={faint}
              numberOfLines={1}
              style={[room, faint && { fontStyle: 'italic' }]}
            >
              {event.action}
            </Text>
            <Text size="note" color={faint ?? 'textSecondary'}>
              {formatTimeWithSeconds24(event.occurred_at)}
            </Text>
          </Row>
          <Text size="label" color={faint} numberOfLines={isExpanded ? undefined : 2}>
            {event.summary}
          </Text>
          <Row gap="sm" justify="between">
            <Text shrink size="note" color={faint ?? 'textSecondary'} numberOfLines={1}>
              {[actorLabel(event), event.client].filter(Boolean).join(' · ')}
            </Text>
            <Text size="note" color={faint ?? 'textSecondary'}>
              {event.trace_id?.slice(0, 8)}
            </Text>
          </Row>
        </Column>
      </Touchable>
      {isExpanded && <EventDetails event={event} />}
    </Card>
  );
});

function EventDetails({ event }: { event: AuditEvent }) {
  // Conditions that don't hold leave false, null or an empty value, which the filter removes. An
  // entity of type "shift" without an id reads "Entity: shift:?". The remaining sentences differ
  // from one another, which is why each can serve as its own key.
  const facts = [
    isOrphan(event) && 'Direct DB change — happened outside any wrapped EF/RPC.',
    event.entity_type && `Entity: ${event.entity_type}:${event.entity_id ?? '?'}`,
    event.has_payload && 'Has payload — view in the web dashboard.',
  ].filter(Boolean);
  // The link carries the whole trace id, while the row shows just its first 8 characters. Encoding
  // keeps characters such as & or # from cutting the query short.
  return (
    <Column gap="xs">
      {facts.map((fact) => (
        <Text key={fact as string} size="label" color="textSecondary">
          {fact}
        </Text>
      ))}
      <TextButton
        accessibilityRole="link"
        label="Open trace in web"
        onPress={() =>
          openWebsite(`/admin/technology/monitoring?trace=${encodeURIComponent(event.trace_id ?? '')}`)
        }
      />
    </Column>
  );
}
