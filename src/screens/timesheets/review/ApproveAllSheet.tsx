/*
 * Shows which of a provider's timesheets are about to be approved together and asks for a
 * confirmation. The entries, their total and the busy state come from the caller, and both
 * confirming and cancelling are handed back to it, so nothing is approved here. Entries that raise
 * doubts are sorted to the top, by the same questions and remarks that each line then displays.
 */
import { ScrollView } from 'react-native';

import { formatDuration } from '@/api/timesheets/duration';
import type { ProviderSummary } from '@/api/timesheets/providers';
import type { Timesheet } from '@/api/timesheets/timesheet';
import { Avatar } from '@/components/basics/Avatar';
import { Column, Row } from '@/components/basics/Box';
import { Icon } from '@/components/basics/Icon';
import { SectionTitle } from '@/components/basics/SectionTitle';
import { Text } from '@/components/basics/Text';
import { TextRoom } from '@/components/basics/TextRoom';
import { EntryIcon } from '@/components/timesheets/EntryIcon';
import { entryDay, firstLine } from '@/components/timesheets/entryTexts';
import { ReviewSheet, SheetButtons } from '@/components/overlays/ReviewSheet';
import { APPROVED_COLOR } from '@/components/timesheets/statusLooks';
import { Remark } from '@/components/states/Remark';
import { firstLetters } from '@/lib/text/initials';
import { formatTime24WithTz } from '@/lib/time/time24';

import { writtenAbout } from './reviewQueue';

interface ApproveAllSheetProps {
  visible: boolean;
  /**
   * Serves both the sheet's own closing and its Cancel button.
   */
  onClose: () => void;
  onConfirm: () => void;
  /** Whether the timesheets are being approved. */
  acting: boolean;
  /**
   * The title takes the first word of the name, so "Maya Torres" is asked about as "Maya". An
   * empty role is shown as "Provider".
   */
  provider: ProviderSummary;
  /** The timesheets that will be approved. */
  entries: readonly Timesheet[];
  /**
   * Comes from the caller and isn't added up from the entries here, so it has to belong to the
   * same list.
   */
  totalSeconds: number;
}

export function ApproveAllSheet(props: ApproveAllSheetProps) {
  const { visible, onClose, onConfirm, acting, provider, entries, totalSeconds } = props;
  // Used beside the name and on the button, so that both tell the same total.
  const total = formatDuration(totalSeconds);
  return (
    <ReviewSheet visible={visible} onClose={onClose}>
      <ScrollView style={{ flexShrink: 1 }} contentContainerStyle={{ gap: 12 }}>
        <Text size="title" weight="bold" heading={1}>
          {`Approve all for ${provider.name.split(' ')[0]}?`}
        </Text>
        <Row wrap gap={12}>
          <Avatar
            name={provider.name}
            letters={firstLetters(provider.name)}
            photo={provider.photoUrl}
            size={40}
          />
          <TextRoom least={90}>
            <Text weight="bold">{provider.name}</Text>
            <Text size="note" color="textQuiet">
              {`${provider.role || 'Provider'} · ${entries.length} pending entries`}
            </Text>
          </TextRoom>
          <Text weight="bold" style={{ marginLeft: 'auto' }}>
            {total}
          </Text>
        </Row>
        <SectionTitle title="ENTRIES TO APPROVE" />
        <ScrollView nestedScrollEnabled style={{ maxHeight: 200 }} contentContainerStyle={{ gap: 8 }}>
          {[...entries].sort(doubtfulFirst).map((entry) => (
            <EntryLine key={entry.id} entry={entry} />
          ))}
        </ScrollView>
        <Remark icon="warning" color="alert">
          You&apos;re approving without reviewing individual AI summaries. This action cannot be undone.
        </Remark>
      </ScrollView>
      <SheetButtons label={`Approve all · ${total}`} acting={acting} onPress={onConfirm} onCancel={onClose} />
    </ReviewSheet>
  );
}

/** Doubtful timesheets come first, since the sheet shows only the first few without scrolling. */
const doubtfulFirst = (one: Timesheet, other: Timesheet) => doubtAbout(other) - doubtAbout(one);

/**
 * Open questions weigh 2, a remark alone 1 and neither 0. Entries of 0, 1, 2 and 1 are thus listed
 * as 2, 1, 1 and 0, and equal ones keep their order because sorting is stable. The list is copied
 * before it is sorted, as sorting in place would change the caller's array.
 */
const doubtAbout = (entry: Timesheet) => (entry.questions.length > 0 ? 2 : writtenAbout(entry) ? 1 : 0);

/**
 * Without a start, a dash takes the place of both the weekday and the time. The time is given in
 * the event's time zone.
 */
function EntryLine({ entry }: { entry: Timesheet }) {
  const { task, timeStart, eventTimeZone, durationSeconds, questions } = entry;
  // The day's text begins with the weekday, as in "Tue, Mar 3", so three letters are enough.
  const weekday = entryDay(entry).slice(0, 3);
  // The same text that counts in the sorting. An empty one gets no line, and questions are shown
  // below it, one on each line.
  const written = writtenAbout(entry);
  return (
    <Row gap={10}>
      <EntryIcon entry={entry} />
      <Column fill>
        <Text weight="semiBold" numberOfLines={1}>
          {firstLine(task)}
        </Text>
        <Text size="note" color="textQuiet">
          {timeStart ? `${weekday} · ${formatTime24WithTz(timeStart, eventTimeZone)}` : '—'}
        </Text>
        {written !== '' && <Text size="note">{written}</Text>}
        {questions.length > 0 && (
          <Text size="note" color="alert">
            {questions.join('\n')}
          </Text>
        )}
      </Column>
      <Text weight="semiBold">{formatDuration(durationSeconds)}</Text>
      <Icon name="checkmark-circle" color={APPROVED_COLOR} />
    </Row>
  );
}
