import type { EventSettingsAuditEntry } from '@sentrova/api';

import { EVENT_TEXT_KEYS, EVENT_TEXTS } from '@/api/events/settings';
import { eventSettingsAudit } from '@/api/scheduling/events/eventSettings';
import { Column, Row } from '@/components/basics/Box';
import { Text } from '@/components/basics/Text';
import { RowGroup } from '@/components/lists/RowGroup';
import { NotLoaded } from '@/components/states/NotLoaded';
import { Notice } from '@/components/states/Notice';
import { useLoaded } from '@/contexts/data/useLoaded';
import { formatLogTimestamp24 } from '@/lib/time/time24';

/** Who changed what, the newest first. Values stand as they are stored. */
export function EventAuditSection({ eventId }: { eventId: string }) {
  const loaded = useLoaded(eventSettingsAudit(eventId));
  const { data } = loaded;
  if (!data?.length) {
    return <NotLoaded {...loaded} empty={<Notice icon="time-outline" title="No changes recorded yet." />} />;
  }
  return (
    <RowGroup>
      {data.map((entry) => (
        <Change key={entry.id} {...entry} />
      ))}
    </RowGroup>
  );
}

function Change(entry: EventSettingsAuditEntry) {
  const { field, old_value, new_value, server_event_time, actor_name } = entry;
  return (
    <Column pad="md" gap="xs">
      <Row wrap justify="between" gap="sm">
        <Text weight="semiBold">{humanField(field)}</Text>
        <Text size="note" color="textQuiet">
          {formatLogTimestamp24(server_event_time)}
        </Text>
      </Row>
      <Text color="textQuiet">
        {`${humanValue(old_value)} → `}
        <Text>{humanValue(new_value)}</Text>
      </Text>
      {actor_name && (
        <Text size="note" color="textSecondary">
          {actor_name}
        </Text>
      )}
    </Column>
  );
}

const LABELS: Partial<Record<string, string>> = {
  ...Object.fromEntries(EVENT_TEXT_KEYS.map((column) => [column, EVENT_TEXTS[column].label])),
  event_name: 'Event Name',
  start_date: 'Start',
  end_date: 'End',
  division_visibility: 'Division Visibility',
  use_fast_track: 'Fast Track',
  use_web_requests: 'Web Requests',
  use_qr_bands: 'QR-Banding',
  use_cad: 'Dispatch Console',
  use_progress_reports: 'Progress Reports',
  use_wrap_up: 'Wrap-Up Report',
  wrap_up_offset_minutes: 'Wrap-Up Offset',
};

const humanField = (field: string) => LABELS[field] ?? field;

export function humanValue(value: unknown): string {
  if (value === null || value === undefined) return '—';
  if (typeof value === 'boolean') return value ? 'on' : 'off';
  if (Array.isArray(value)) return value.length > 0 ? value.map(plain).join(', ') : '(empty)';
  return plain(value);
}

const plain = (value: unknown) => (typeof value === 'object' ? JSON.stringify(value) : String(value));
