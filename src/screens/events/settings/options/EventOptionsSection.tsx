/*
 * Draws the options of one event as switches, each of which writes its column as soon as it is
 * pressed. The switches hold no state of their own: they show what event says, and a press goes
 * through flip, which passes the opposite value to save. Two cases take more than that: turning
 * off use_cad waits for the answer in a modal, and turning on the progress reports may bring
 * recipients along. The settings of the reports and of the hourly counts unfold below their
 * switches while these are on.
 */
import { useState } from 'react';

import { type EventSettings, parseRecipients } from '@/api/events/settings';
import { Column } from '@/components/basics/Box';
import { Text } from '@/components/basics/Text';
import { RowGroup } from '@/components/lists/RowGroup';
import { SwitchRow } from '@/components/lists/SwitchRow';
import { useAuth } from '@/contexts/session/AuthProvider';

import type { SettingsPart } from '../EventSettingsScreen';
import { DangerZone } from './DangerZone';
import { DispatchConsoleOffModal } from './DispatchConsoleOffModal';
import { HourlyCounts } from './HourlyCounts';
import { ProgressReports } from './ProgressReports';

/**
 * Names of the EventSettings columns whose type fits boolean or null. The other columns map to
 * never and drop out of the union, so flip and row do not compile with a text or number column.
 */
type Flag = {
  [Column in keyof EventSettings]: EventSettings[Column] extends boolean | null ? Column : never;
}[keyof EventSettings];

/** What the event uses and needs. Each switch is saved by itself. */
export function EventOptionsSection({ event, userCanEdit, save }: SettingsPart) {
  // Deleting hangs on the user's scheduling flag, not on userCanEdit. Without a profile this is
  // undefined, and the danger zone stays hidden.
  const mayDelete = useAuth().userProfile?.scheduling;
  const [isTurningOff, setTurningOff] = useState(false);
  const part = { event, userCanEdit, save };

  function flip(column: Flag) {
    // A column that is still null counts as off, so the first press stores true.
    const isOn = !event[column];
    // Saves nothing yet: the switch stays on, as event is unchanged, until the modal's onConfirm
    // stores false.
    if (column === 'use_cad' && !isOn) return setTurningOff(true);
    const { venueRecipients: defaults } = event;
    const needsRecipients = parseRecipients(event.progress_report_recipients).length === 0;
    // Only an empty list is filled. With no recipients and two venue defaults, both are stored;
    // with one recipient already there, the list stays as it is.
    const takesDefaults = column === 'use_progress_reports' && isOn && needsRecipients && defaults.length > 0;
    // The recipients travel in the same save as the switch, so the reports are not stored as on
    // with the defaults still to follow.
    void save({
      ...(takesDefaults && { progress_report_recipients: defaults.map((email) => ({ email })) }),
      [column]: isOn,
    });
  }

  // Called as a plain function rather than used as a component, as a component defined in here
  // would be a new type at each render and mount its switch anew.
  const row = (column: Flag, title: string, subtitle: string) => (
    <SwitchRow
      key={column}
      title={title}
      subtitle={subtitle}
      value={event[column] ?? false}
      color={column === 'use_wrap_up' ? 'alert' : undefined}
      disabled={!userCanEdit}
      onValueChange={() => flip(column)}
    />
  );

  return (
    <Column gap="lg">
      <RowGroup note="Toggles save automatically. Refresh the app or pull-down on the main screen to see changes pick up.">
        {row(
          'use_fast_track',
          'Enable Fast Track',
          'Show the fast-track intervention chooser on patient charts for this event.',
        )}
        {row(
          'use_web_requests',
          'Accept Web SOS Requests',
          "Let the public request medical help from this event's venue page.",
        )}
        {row(
          'use_qr_bands',
          'Enable QR-Banding',
          'Wristband QR codes link to patient charts and discharge flows.',
        )}
        {row(
          'use_cad',
          'Enable Deployment Mode',
          'Turn on the CAD console for this event. Units, incidents, and crew roles become available.',
        )}
        {row(
          'use_progress_reports',
          'Scheduled Progress Reports',
          'Automated status emails to selected recipients during the event.',
        )}
        {event.use_progress_reports && <ProgressReports key="reports" {...part} />}
        {row(
          'use_hourly_count_sms',
          'Hourly Count SMS',
          'Text selected staff a running patient/transport count on a schedule during the event.',
        )}
        {event.use_hourly_count_sms && <HourlyCounts key="counts" {...part} />}
        {row('use_wrap_up', 'Event Wrap-Up Report', wrapUpText(event))}
      </RowGroup>
      <RowGroup title="Equipment & special needs">
        {row('needs_ambulance', 'Needs Ambulance', 'Flag that this event requires ambulance coverage.')}
        {row('needs_aed', 'Needs AED', 'Flag that this event requires an AED on site.')}
        {row('needs_epi', 'Needs Epi', 'Flag that this event requires epinephrine (epi) on site.')}
        {row('needs_wheelchair', 'Needs Wheelchair', 'Flag that this event requires a wheelchair on site.')}
      </RowGroup>
      {!userCanEdit && <Text color="textSecondary">Event Ops permission required to edit.</Text>}
      {mayDelete && <DangerZone event={event} />}
      {isTurningOff && (
        <DispatchConsoleOffModal
          eventBubbleId={event.bubble_id}
          onCancel={() => setTurningOff(false)}
          onConfirm={() => {
            // Saves directly, since flip would only open the modal again.
            setTurningOff(false);
            void save({ use_cad: false });
          }}
        />
      )}
    </Column>
  );
}

/**
 * Minutes named in the text below when the event has no offset. An offset of 0 is kept, as ??
 * replaces only null and undefined.
 */
const USUAL_OFFSET = 90;

const wrapUpText = ({ use_wrap_up, wrap_up_offset_minutes }: EventSettings) =>
  use_wrap_up
    ? `Providers fill out a guided wrap-up form, unlocked ${wrap_up_offset_minutes ?? USUAL_OFFSET} min before end of shift.`
    : 'Per-shift wrap-up form (close-up, restock, chart review, occurrences). Form coming soon — enabling does nothing yet.';
