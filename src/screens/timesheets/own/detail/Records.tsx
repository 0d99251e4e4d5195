/*
 * Collects the evidence below a timesheet's facts: the check-in map, the caller, a summary or
 * notes, and the history. `Records` decides by entry type, viewer and status which blocks appear,
 * and the small components below it each draw one of them. Notes take one of three forms, of which
 * at most one is shown: a call's summary, plain text, or an editable block for the owner.
 */
import { useNavigation } from '@react-navigation/native';

import type { TimesheetWithProvider } from '@/api/timesheets/queries';
import { APPROVED_STATUSES, isPendingStatus } from '@/api/timesheets/status';
import type { Timesheet } from '@/api/timesheets/timesheet';
import { Avatar } from '@/components/basics/Avatar';
import { Column, Row } from '@/components/basics/Box';
import { Icon } from '@/components/basics/Icon';
import { Text } from '@/components/basics/Text';
import { Touchable } from '@/components/basics/Touchable';
import { CheckInMap } from '@/components/maps/CheckInMap';
import { formatPhoneNumber } from '@/lib/text/phoneNumber';

import { Block, Blocks } from './Block';
import { ConfidenceBar } from './ConfidenceBar';
import { withoutMarks } from './detailTexts';
import { TimesheetHistorySection } from './TimesheetHistorySection';
import type { Viewer } from './rights';

interface RecordsProps {
  entry: TimesheetWithProvider;
  viewer: Viewer;
}

/** What speaks for an entry: places, calls, notes and every change. */
export function Records({ entry, viewer }: RecordsProps) {
  const { id, type, status, flags, eventTimeZone } = entry;
  // Stripped before the checks below, so notes that consist only of a review mark count as empty.
  // "[Rejected: wrong end]" becomes an empty text and gets no block, while "Late bus [Rejected:
  // wrong end]" shows "Late bus".
  const notes = withoutMarks(entry.notes);
  // Notes on approved hours would reach nobody. Missed timesheets were explained when they were submitted.
  const mayWrite = type !== 'call' && !flags.includes('missed') && !APPROVED_STATUSES.has(status);
  // Switches between `Notes` and `OwnNotes`, so the same text never appears twice. The editable
  // block also shows without any notes, because it is where the owner adds them.
  const writesNotes = viewer === 'owner' && mayWrite;
  return (
    <Blocks>
      <TimesheetMapBlock entry={entry} />
      {type === 'call' && viewer === 'reviewer' && isPendingStatus(status) && <Caller entry={entry} />}
      {type === 'call' && notes && <Summary text={notes} />}
      {type !== 'call' && !writesNotes && notes && <Notes text={notes} />}
      <TimesheetHistorySection timesheetId={id} zone={eventTimeZone} />
      {writesNotes && <OwnNotes entry={entry} />}
    </Blocks>
  );
}

function TimesheetMapBlock({ entry }: { entry: Timesheet }) {
  const { checkInLat, checkInLng, checkOutLat, checkOutLng } = entry;
  // Compared with null instead of tested for truth, because 0 is a valid latitude and longitude.
  if (checkInLat === null || checkInLng === null) return null;
  // Both halves must be present: a latitude without its longitude counts as no checkout, and the
  // map then gets only the check-in point.
  const hasCheckOut = checkOutLat !== null && checkOutLng !== null;
  return (
    <Block label="GPS">
      <CheckInMap
        checkIn={{ lat: checkInLat, lng: checkInLng }}
        checkOut={hasCheckOut ? { lat: checkOutLat, lng: checkOutLng } : null}
      />
    </Block>
  );
}

function Caller({ entry: { callerName, callerPhone } }: { entry: Timesheet }) {
  const number = callerPhone && formatPhoneNumber(callerPhone);
  // The name wins over the number, and an empty name falls through to the number as well. The
  // avatar's letter follows the same order, but uses the number as stored and ends with "?", so
  // there is a first character in every case. Spreading the string splits it by code points, which
  // keeps a character made of two code units whole.
  const known = callerName || number;
  return (
    <Block label="Caller">
      <Row gap={12}>
        <Avatar name={known ?? ''} letters={[...(callerName || callerPhone || '?')][0]!.toUpperCase()} />
        <Column fill>
          <Text weight="semiBold">{known || 'Unknown caller'}</Text>
          <Text size="note" color="textQuiet">
            {number || (callerName ? 'Halvoric contact' : 'No contact info')}
          </Text>
        </Column>
      </Row>
    </Block>
  );
}

const Summary = ({ text }: { text: string }) => (
  <Block
    label="AI Summary"
    icon="sparkles"
    right={
      <Row gap={6}>
        <ConfidenceBar level="high" />
        <Text size="caption" weight="semiBold">
          High · 92%
        </Text>
      </Row>
    }
  >
    <Text>{text}</Text>
  </Block>
);

const Notes = ({ text }: { text: string }) => (
  <Block label="Notes" icon="document-text-outline">
    <Text>{text}</Text>
  </Block>
);

function OwnNotes({ entry: { id: entryId, notes: stored } }: { entry: Timesheet }) {
  const { navigate } = useNavigation();
  const notes = withoutMarks(stored);
  // Hands over the stored notes with their marks, not the cleaned text on display. The editor
  // therefore receives the review remarks that are hidden here.
  const edit = () =>
    navigate('AdminNotes', { entryId, currentNotes: stored ?? null, category: null, entryType: 'shift' });
  return (
    <Touchable accessibilityLabel={notes ? 'Edit notes' : 'Add notes'} onPress={edit}>
      <Block
        label="Notes"
        icon="document-text-outline"
        right={<Icon name={notes ? 'pencil' : 'add'} color="accent" />}
      >
        {notes ? (
          <Text>{notes}</Text>
        ) : (
          <Text color="textQuiet" style={{ fontStyle: 'italic' }}>
            Add notes for your reviewer…
          </Text>
        )}
      </Block>
    </Touchable>
  );
}
