/*
 * Lets a reviewer enter hours for another provider. All sections share one draft: each receives it
 * whole and hands back partial changes, and what a picker returns is first turned into such
 * changes. The linked shift or event decides the time zone of the times, which stay locked while
 * that zone is being looked up. Saving checks the draft for missing details before anything is
 * sent, and the screen goes back once it has succeeded.
 */
import { useNavigation } from '@react-navigation/native';
import { useState } from 'react';

import { zoneOfEvent } from '@/api/timesheets/reads';
import { createTimesheetForUser } from '@/api/timesheets/review';
import { Column, Row } from '@/components/basics/Box';
import { Button } from '@/components/basics/Button';
import { Icon } from '@/components/basics/Icon';
import { Section } from '@/components/basics/SectionTitle';
import { Text } from '@/components/basics/Text';
import { Touchable } from '@/components/basics/Touchable';
import { DateTimeRow } from '@/components/editors/DateTimeRow';
import { searchPicker } from '@/components/editors/pickers';
import { TextEditorRow } from '@/components/editors/TextEditorRow';
import { usePicker } from '@/components/editors/usePicker';
import { EditableRow } from '@/components/fields/EditableRow';
import { Segments } from '@/components/fields/Segments';
import { FormFields } from '@/components/forms/FormFields';
import { useForm } from '@/components/forms/useForm';
import { Columns } from '@/components/screen/Columns';
import { FRAME_WIDTHS } from '@/components/screen/frameWidths';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { guardedFor } from '@/components/states/Guarded';
import { CategorySheet } from '@/components/timesheets/CategorySheet';
import { useLoaded } from '@/contexts/data/useLoaded';
import { useAuth } from '@/contexts/session/AuthProvider';
import { formatDateTime24WithTz } from '@/lib/time/time24';
import { shortTzLabel, type Zone } from '@/lib/time/zoneTime';
import { showAlert } from '@/services/alert';
import { colors } from '@/theme/tokens';

import { linkShiftPicker } from './linkedShift';
import {
  EMPTY_DRAFT,
  findMissing,
  toNewTimesheet,
  withEvent,
  withProvider,
  withShift,
  type Draft,
  type LinkMode,
} from './newTimesheet';

/** Enters hours that somebody else forgot. */
export const CreateTimesheetScreen = guardedFor({
  feature: 'timesheet review',
  message: 'You do not have permission to create timesheets for other providers.',
  // Decides who gets to see the form. Others get the message above instead.
  test: ({ timeReview }) => timeReview,
})(NewTimesheetForm);

/**
 * Both the header and the button at the bottom save through the same function and show the same
 * busy state.
 */
function NewTimesheetForm() {
  const navigation = useNavigation();
  const { user } = useAuth();
  // The draft is kept under its own key. The user is asserted to be present when the request is
  // built, so the form relies on being shown to somebody who is signed in.
  const form = useForm<Draft>(
    EMPTY_DRAFT,
    (_, entered) =>
      createTimesheetForUser(toNewTimesheet(entered), {
        bubbleUserId: user!.userId,
        authUserId: user!.chatUserId,
      }),
    { failureTitle: 'Create failed', draftKey: 'new timesheet', isNew: true, then: navigation.goBack },
  );
  const { change } = form;
  const draft = form.values!;

  // Incomplete drafts end in an alert and are never sent. Otherwise the save runs on its own: its
  // promise isn't awaited here, and a failure is reported under the title given to the form.
  function save() {
    const missing = findMissing(draft);
    if (missing) showAlert(missing.title, missing.message);
    else void form.save();
  }

  return (
    <Screen
      maxWidth={FRAME_WIDTHS.wide}
      header={
        <ScreenHeader
          title="Create Timesheet"
          onBack={navigation.goBack}
          rightLabel="Save"
          rightBusy={form.isSaving}
          onRightPress={save}
        />
      }
    >
      <FormFields isSaving={form.isSaving}>
        <Columns most={2}>
          <Column gap="md">
            <Provider draft={draft} onChange={change} />
            <Kind draft={draft} onChange={change} />
          </Column>
          <Column gap="md">
            <LinkAndTimes draft={draft} onChange={change} />
            <Notes draft={draft} onChange={change} />
          </Column>
        </Columns>
      </FormFields>
      <Button label="Create Timesheet" busy={form.isSaving} onPress={save} />
    </Screen>
  );
}

/**
 * What each section gets. Changes that belong together, such as a link and its mode, must go into
 * one call, so that no draft in between holds one without the other.
 */
interface PartProps {
  draft: Draft;
  onChange: (changes: Partial<Draft>) => void;
}

function Provider({ draft, onChange }: PartProps) {
  // The chosen person arrives in this callback and not as a result of pick, which just opens the
  // picker.
  const pick = usePicker(searchPicker, 'tsContractor', (person) => onChange(withProvider(person)));
  return (
    <Section title="Provider">
      <EditableRow
        label="Staff member"
        icon="person-outline"
        value={draft.provider?.name}
        placeholder="Tap to select"
        maxPreviewLines={1}
        onPress={() => pick({ title: 'Select provider', searchType: 'staff' })}
      />
    </Section>
  );
}

/**
 * The constant types keep the keys as exact values, so that a choice fits the draft's type without
 * a cast.
 */
const TYPES = [
  { key: 'admin', label: 'Admin' },
  { key: 'shift', label: 'Shift' },
] as const;

/**
 * Changing the type sends nothing but the type. A category chosen before isn't cleared here,
 * though its section is hidden for shifts.
 */
function Kind({ draft, onChange }: PartProps) {
  // Whether the sheet is open concerns this section alone, so it stays out of the draft and isn't
  // saved with it.
  const [isChoosing, setChoosing] = useState(false);
  return (
    <>
      <Section title="Type">
        <Segments label="Type" options={TYPES} value={draft.type} onChange={(type) => onChange({ type })} />
      </Section>
      {draft.type === 'admin' && (
        <Section title="Category">
          <EditableRow
            label="Admin category"
            icon="folder-outline"
            value={draft.category}
            onPress={() => setChoosing(true)}
          />
          <CategorySheet
            visible={isChoosing}
            current={draft.category}
            onClose={() => setChoosing(false)}
            onSelect={(category) => onChange({ category })}
          />
        </Section>
      )}
    </>
  );
}

const LINK_MODES = [
  { key: 'none', label: 'None' },
  { key: 'shift', label: 'Shift' },
  { key: 'event', label: 'Event' },
] as const;

/**
 * Choosing a link, finding its time zone and entering the times belong together here, because the
 * zone has to be settled before a time means anything.
 */
function LinkAndTimes({ draft, onChange }: PartProps) {
  const { link, linkMode, provider } = draft;
  // A lookup is needed just for an event whose link brings no zone along. Null asks for nothing.
  const found = useLoaded(link?.eventId && !link.timeZone ? zoneOfEvent(link.eventId) : null);
  // The link's own zone comes first. Undefined means that no answer has come yet, whereas null is
  // an answer. A failed lookup unlocks the times as well, since they could otherwise never be
  // entered for that event.
  const zone = link?.timeZone ?? found.data;
  // No times can be entered while the event's time zone is being looked up.
  const isZoneKnown = !link?.eventId || zone !== undefined || found.failed;
  const pickEvent = usePicker(searchPicker, 'tsEvent', (event) => onChange(withEvent(event)));
  const pickShift = usePicker(linkShiftPicker, 'tsShift', (shift) => onChange(withShift(shift)));

  const local = isZoneKnown ? 'Local time (no event linked)' : 'Looking up the event’s time zone…';
  // The start is passed along because a zone's short name can change with the date, as with EST
  // and EDT.
  const zoneHint = zone ? `${shortTzLabel(zone, draft.start)} · ${link?.eventName ?? ''}` : local;

  // Switches the kind of link and opens the matching picker at once. A shift needs a provider,
  // because the picker lists the shifts of that person. Without one, the mode goes back to "none"
  // and an alert explains why.
  function choose(mode: LinkMode) {
    // Pressing the current mode again keeps the link and opens no picker.
    if (mode === linkMode) return;
    if (mode === 'shift' && !provider) {
      onChange({ linkMode: 'none', link: null });
      showAlert('Pick a provider first', 'Select a provider before linking a shift.');
      return;
    }
    // The old link is dropped before the picker opens. Whoever closes the picker without a choice
    // keeps the new mode, but no link from the old one.
    onChange({ linkMode: mode, link: null });
    if (mode === 'shift') {
      // The provider is certain to be set, as the check above has returned otherwise.
      pickShift({ contractorUserId: provider!.usersId });
    } else if (mode === 'event') {
      pickEvent({ title: 'Select event', searchType: 'event', includePastEvents: true });
    }
  }
  return (
    <>
      <Section title="Link to">
        <Segments label="Link to" options={LINK_MODES} value={linkMode} onChange={choose} />
        {link?.eventName && (
          <Row gap="sm" padX={12} padY="sm" background="surface" border radius="md">
            <Icon name="link" size={18} color="iconSecondary" />
            <Text fill numberOfLines={1}>
              {link.eventName}
            </Text>
          </Row>
        )}
        <Text size="note" color="textQuiet">
          {zoneHint}
        </Text>
      </Section>
      <Times draft={draft} zone={zone} disabled={!isZoneKnown} onChange={onChange} />
    </>
  );
}

interface TimesProps extends PartProps {
  zone: Zone;
  /**
   * True while the event's time zone is unknown. It locks the start and the end, but not the box
   * for hours in progress.
   */
  disabled: boolean;
}

/**
 * The end can't be edited while the hours are in progress. Ticking or clearing that box removes
 * the end in either case, so a running entry never keeps an old one. The end's picker opens at the
 * start if no end is set, and the start is its earliest value.
 */
function Times({ draft: { start, end, isRunning }, zone, disabled, onChange }: TimesProps) {
  // While the zone is unknown, times already entered are withheld, since they would be shown by
  // the wrong clock. The draft itself keeps them.
  const show = (time: string | null) => (disabled ? null : time && formatDateTime24WithTz(time, zone));
  return (
    <Section title="Times">
      <DateTimeRow
        label="Start"
        icon="time-outline"
        value={show(start)}
        placeholder="Tap to set start time"
        disabled={disabled}
        fieldKey="tsStart"
        title="Start Time"
        openAt={start}
        zone={zone}
        minuteStep={1}
        onEdited={(time) => onChange({ start: time })}
      />
      <DateTimeRow
        label="End"
        icon="time-outline"
        value={isRunning ? 'In Progress' : show(end)}
        placeholder="Tap to set end time"
        disabled={isRunning || disabled}
        fieldKey="tsEnd"
        title="End Time"
        openAt={end ?? start}
        minValue={start ?? undefined}
        zone={zone}
        minuteStep={1}
        onEdited={(time) => onChange({ end: time })}
      />
      <Touchable
        accessibilityRole="checkbox"
        aria-checked={isRunning}
        onPress={() => onChange({ isRunning: !isRunning, end: null })}
      >
        <Row gap="sm">
          <Icon
            name={isRunning ? 'checkbox' : 'square-outline'}
            size={24}
            color={isRunning ? colors.hvRed : 'textMuted'}
          />
          <Text fill>Mark as In Progress (no end time yet)</Text>
        </Row>
      </Touchable>
    </Section>
  );
}

/**
 * The notes are optional and limited to 1000 characters by the editor. Its text replaces the
 * draft's notes as a whole.
 */
function Notes({ draft: { notes }, onChange }: PartProps) {
  return (
    <Section title="Notes">
      <TextEditorRow
        label="Notes"
        icon="document-text-outline"
        value={notes}
        placeholder="Optional"
        maxPreviewLines={3}
        fieldKey="tsNotes"
        editorPlaceholder="Optional notes…"
        maxLength={1000}
        onEdited={(text) => onChange({ notes: text })}
      />
    </Section>
  );
}
