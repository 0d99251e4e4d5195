/*
 * Lays out the facts of one timesheet from top to bottom: what needs attention first, then status,
 * work and times. The viewer's role and the entry's status decide which parts appear, so a
 * reviewer with a pending entry sees the provider, the week's chart and open questions, while an
 * owner is warned about a missing checkout. Everything is drawn from the entry that is passed in,
 * except the chart, for which `Week` loads counts itself.
 */
import { formatDuration } from '@/api/timesheets/duration';
import { isEndOverdue } from '@/api/timesheets/missingEnd';
import type { ProviderSummary } from '@/api/timesheets/providers';
import type { TimesheetWithProvider } from '@/api/timesheets/queries';
import { weeklyChart } from '@/api/timesheets/reads';
import { isPendingStatus } from '@/api/timesheets/status';
import { parseRejectionReason, type Timesheet } from '@/api/timesheets/timesheet';
import { Avatar } from '@/components/basics/Avatar';
import { Badge } from '@/components/basics/Badge';
import { Column, Row } from '@/components/basics/Box';
import { IconText } from '@/components/basics/IconText';
import { SectionTitle } from '@/components/basics/SectionTitle';
import { Text } from '@/components/basics/Text';
import { EntryIcon } from '@/components/timesheets/EntryIcon';
import { StatusBadge } from '@/components/timesheets/StatusBadge';
import { useLoaded } from '@/contexts/data/useLoaded';
import { useServerNow } from '@/contexts/data/useServerNow';
import { firstLetters } from '@/lib/text/initials';
import { formatClocks } from '@/lib/time/time24';
import { colors } from '@/theme/tokens';

import { titleOf } from '../ownEntries';
import { Banner, Block } from './Block';
import { actualTimes, formatLongDate } from './detailTexts';
import { MiniChart } from './MiniChart';
import type { Viewer } from './rights';

interface FactsProps {
  entry: TimesheetWithProvider;
  viewer: Viewer;
}

/** The timesheet's provider, status, work and times. */
export function Facts({ entry, viewer }: FactsProps) {
  const { provider, status, notes, questions, scheduledStart, scheduledEnd, eventTimeZone } = entry;
  // Provider, week and questions help with a decision, so they disappear as soon as the status is
  // no longer pending, even for a reviewer.
  const isDeciding = viewer === 'reviewer' && isPendingStatus(status);
  // The current time comes from a hook, so it is read on every render, whoever the viewer is.
  // Moving the call behind the owner check would break the order of hooks.
  const isOverdue = isEndOverdue(entry, useServerNow());
  // Notes can still hold the mark of an earlier rejection after a timesheet was resubmitted.
  // Checking the status first keeps that old reason from being shown as a current one.
  const rejection = status === 'Rejected' ? parseRejectionReason(notes) : null;
  return (
    <>
      {isDeciding && provider && <Provider {...provider} />}
      {isDeciding && <Week entry={entry} />}
      {viewer === 'owner' && isOverdue && (
        <Banner
          icon="warning"
          color="alert"
          label="Checkout Not Recorded"
          text={'No checkout time was logged for this shift. Tap "Log Checkout Time" below.'}
        />
      )}
      {rejection && <Banner icon="close-circle" color="destructive" label="Rejected" text={rejection} />}
      {isDeciding && questions.length > 0 && (
        <Banner icon="warning" color="alert" label="Ask First" text={questions.join('\n')} />
      )}
      <Row>
        <StatusBadge status={status} />
      </Row>
      <Task entry={entry} />
      <Times entry={entry} />
      {entry.type === 'shift' && (scheduledStart || scheduledEnd) && (
        <Block label="Scheduled">
          <Text>{formatClocks([scheduledStart, scheduledEnd], eventTimeZone, WIDE_DASH)}</Text>
        </Block>
      )}
    </>
  );
}

const Provider = ({ name, role, photoUrl }: ProviderSummary) => (
  <Row gap={12}>
    <Avatar name={name} letters={firstLetters(name)} photo={photoUrl} />
    <Column fill>
      <SectionTitle title="Provider" />
      <Text size="action" weight="semiBold" numberOfLines={2}>
        {name}
      </Text>
      {role && (
        <Text size="note" color="textQuiet" numberOfLines={2}>
          {role}
        </Text>
      )}
    </Column>
  </Row>
);

/**
 * A provider has two ids, and `contractor` may hold either. The chart gets the one on the entry
 * plus the other one. With `authUserId` "a1" and `bubbleId` "b7", a contractor "a1" gives "b7" as
 * the other id, and a contractor "b7" gives "a1".
 */
function Week({ entry: { contractor, timeStart, provider } }: { entry: TimesheetWithProvider }) {
  const otherId = contractor === provider?.authUserId ? provider?.bubbleId : provider?.authUserId;
  // Passing null when there is no contractor keeps the hook call in place without naming anything
  // to load.
  const { data } = useLoaded(contractor ? weeklyChart(contractor, timeStart, otherId) : null);
  // Nothing is drawn while the counts are missing or empty, so the page shows no placeholder for
  // the chart.
  return data && data.length > 0 && <MiniChart data={data} />;
}

const WIDE_DASH = '  –  ';

/**
 * Needs one label for each entry type, since `Task` looks up its title here without a fallback.
 */
const TYPE_LABELS = { admin: 'Admin Timesheet', call: 'Phone Support Call', shift: 'Shift' };

function Task({ entry }: { entry: Timesheet }) {
  const { type, flags, venueName } = entry;
  return (
    <Row gap={12} align="start">
      <EntryIcon entry={entry} />
      <Column fill gap="xs">
        <SectionTitle title={TYPE_LABELS[type]} />
        <Text size="title" weight="bold">
          {titleOf(entry)}
        </Text>
        <Row wrap gap="xs">
          {flags.includes('missed') && (
            <Badge icon="pencil" tone={colors.alert} label="MISSED · Submitted After the Fact" />
          )}
          {flags.includes('admin_override') && (
            <Badge icon="shield" tone={colors.destructive} label="OVERRIDE · Admin-Created" />
          )}
        </Row>
        {type === 'shift' && venueName && (
          <IconText icon="location-outline" color="textSecondary" numberOfLines={2}>
            {venueName}
          </IconText>
        )}
      </Column>
    </Row>
  );
}

function Times({ entry }: { entry: Timesheet }) {
  const { timesheetDate, timeStart, timeEnd, durationSeconds, eventTimeZone: zone } = entry;
  // The date falls back to the start when `timesheetDate` is empty. Without an end, only the start
  // is formatted, so no dash trails behind it. The small lines from `actualTimes` appear only
  // where the real clock time reads differently: an actual start of 08:52 against a counted 09:00
  // gives "Actual in: 08:52". Their labels differ, so the text can serve as the key.
  return (
    <Block>
      <Text color="textSecondary">{formatLongDate(timesheetDate || timeStart, zone)}</Text>
      <Text size="hero" weight="bold">
        {formatDuration(durationSeconds)}
      </Text>
      <Text size="action" weight="semiBold">
        {formatClocks(timeEnd ? [timeStart, timeEnd] : [timeStart], zone, WIDE_DASH)}
      </Text>
      {actualTimes(entry).map((line) => (
        <Text key={line} size="note" color="textQuiet">
          {line}
        </Text>
      ))}
    </Block>
  );
}
