/*
 * Gathers the details of a shift in one card: role and workplace side by side, then the contacts,
 * then the notes. The section hands every contact and note to its component without checking it
 * first; Contact and Note return null when they have nothing to show, so empty fields leave no
 * caption or divider behind.
 */
import type { EventText } from '@/api/events/settings';
import type { Shift } from '@/api/shifts/shift';
import { Card } from '@/components/basics/Card';
import { SectionTitle } from '@/components/basics/SectionTitle';
import { formatPhoneNumber } from '@/lib/text/phoneNumber';
import { dial } from '@/services/dial';

import { Column, Row } from '../basics/Box';
import { Divider } from '../basics/Divider';
import { Icon, type IconName } from '../basics/Icon';
import { Text } from '../basics/Text';
import { Touchable } from '../basics/Touchable';

type DetailedShift = Pick<
  Shift,
  | 'shiftType'
  | 'facilityName'
  | 'unitName'
  | 'venuePocName'
  | 'venuePocPhone'
  | 'eventPocName'
  | 'eventPocPhone'
  | 'eventReportingInstructions'
  | 'eventNotes'
  | 'notes'
  | 'venueNotes'
>;

/** The provider's role at the event, the people they can call, and what they have to know. */
export function ShiftDetailsSection({ shift }: { shift: DetailedShift }) {
  // The Record type demands an entry for each EventText, so a new kind of event text can't be
  // forgotten here. The order of the entries counts too: Object.values keeps it, which puts the
  // reporting instructions before the event notes.
  const ofEvent: Record<EventText, [caption: string, text: string | null]> = {
    notes: ['Reporting Instructions', shift.eventReportingInstructions],
    event_notes: ['Event Notes', shift.eventNotes],
  };
  // The captions serve as React keys further down, so no two notes may share one. The const
  // assertion keeps each pair a tuple, which lets the map below take it apart with the right
  // types.
  const notes = [
    ...Object.values(ofEvent),
    ['Shift Notes', shift.notes],
    ['Venue Notes', shift.venueNotes],
  ] as const;
  // Only one workplace is shown: the unit appears just when there is no facility name.
  return (
    <Card gap="md">
      <SectionTitle title="Shift Details" />
      <Row wrap gap="md" align="start">
        <Item icon="person-outline" caption="Role" value={shift.shiftType || 'EMT'} />
        {shift.facilityName ? (
          <Item icon="medkit-outline" caption="Facility" value={shift.facilityName} />
        ) : shift.unitName ? (
          <Item icon="car-outline" caption="Unit" value={shift.unitName} />
        ) : null}
      </Row>
      <Contact caption="Venue POC" name={shift.venuePocName} phone={shift.venuePocPhone} />
      <Contact caption="Event POC" name={shift.eventPocName} phone={shift.eventPocPhone} />
      {notes.map(([caption, text]) => (
        <Note key={caption} caption={caption} text={text?.trim()} />
      ))}
    </Card>
  );
}

interface ItemProps {
  icon: IconName;
  caption: string;
  value: string;
}

/**
 * Two items share a line while each can have about 130 of width; otherwise the second wraps below
 * and grows to fill its line.
 */
function Item({ icon, caption, value }: ItemProps) {
  return (
    <Row gap={12} align="start" style={{ flexGrow: 1, flexBasis: 130 }}>
      <Icon name={icon} size={22} color="iconSecondary" />
      <Column fill>
        <Caption>{caption}</Caption>
        <Text weight="semiBold">{value}</Text>
      </Column>
    </Row>
  );
}

interface ContactProps {
  caption: string;
  name: string | null;
  phone: string | null;
}

/**
 * Whichever of name and phone is known takes the bold line. With both, the name is bold and the
 * formatted number stands below it; with only a phone, the number moves up and isn't repeated.
 */
function Contact({ caption, name, phone }: ContactProps) {
  if (!name && !phone) return null;
  const number = phone && formatPhoneNumber(phone);
  const content = (
    <Row gap={12}>
      <Icon name="person-circle-outline" size={22} color="iconSecondary" />
      <Column fill>
        <Caption>{caption}</Caption>
        <Text weight="semiBold">{name || number}</Text>
        {name && phone ? <Text color="textSecondary">{number}</Text> : null}
      </Column>
      {phone ? <Icon name="call" size={24} color="success" /> : null}
    </Row>
  );
  // Without a number there is nothing to call, so the content stays plain and not pressable.
  // Otherwise the phone is dialled as it was stored, not in the form made for display.
  if (!phone) return content;
  return (
    <Touchable accessibilityLabel={`Call ${name || caption}`} onPress={() => dial(phone)}>
      {content}
    </Touchable>
  );
}

/**
 * The text arrives already trimmed, so a note of nothing but spaces is empty by now and is dropped
 * together with its divider.
 */
function Note({ caption, text }: { caption: string; text: string | undefined }) {
  if (!text) return null;
  return (
    <Column gap="md">
      <Divider inset={0} />
      <Row gap={12} align="start">
        <Icon name="document-text-outline" size={22} color="iconSecondary" />
        <Column fill gap={2}>
          <Caption>{caption}</Caption>
          <Text>{text}</Text>
        </Column>
      </Row>
    </Column>
  );
}

const Caption = ({ children }: { children: string }) => (
  <Text size="note" color="textQuiet">
    {children}
  </Text>
);
