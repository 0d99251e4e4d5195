/*
 * Shows the running admin timesheet if there is one, a card to start one if the user may, or else
 * nothing. The card opens a sheet, and a category chosen there goes to `begin`, which gets a
 * location where needed, starts the timesheet, closes the sheet and moves on to the tool that fits
 * the work. The sheet and the event picker take turns: the sheet closes before the picker opens,
 * and comes back with the chosen event.
 */
import { useNavigation } from '@react-navigation/native';
import { useState } from 'react';

import type { AdminCategory } from '@/api/timesheets/adminCategories';
import { missedTimesheetPasses } from '@/api/timesheets/missed';
import { Card } from '@/components/basics/Card';
import { searchPicker } from '@/components/editors/pickers';
import type { SearchPickerItem } from '@/components/editors/searchResult';
import { usePicker } from '@/components/editors/usePicker';
import { useSending } from '@/components/forms/useSending';
import { ListRow } from '@/components/lists/ListRow';
import { RunningAdminTimesheet } from '@/components/timesheets/RunningAdminTimesheet';
import { StartAdminTimesheetSheet } from '@/components/timesheets/StartAdminTimesheetSheet';
import { useLoaded } from '@/contexts/data/useLoaded';
import { useAuth } from '@/contexts/session/AuthProvider';
import { useShift } from '@/contexts/shifts/ShiftProvider';
import { useAdminTimesheet } from '@/contexts/timesheets/AdminTimesheetProvider';
import { getRequiredLocation } from '@/services/location/requiredLocation';
import { colors } from '@/theme/tokens';

import { destinationOf } from './adminDestinations';

type LinkedEvent = Pick<SearchPickerItem, 'id' | 'name'>;

/** Starts a timesheet for office work, for users who track their time and work no shift, or shows the running one. */
export function StartAdminTimesheet() {
  // The running timesheet is checked first, so it stays in view even if the user has since checked
  // in to a shift or no longer tracks time. Without a profile the comparison is false and no card
  // appears.
  const { userProfile } = useAuth();
  const { isCheckedIn } = useShift();
  const { activeAdmin } = useAdminTimesheet();
  if (activeAdmin) return <RunningAdminTimesheet marginTop={0} />;
  return userProfile?.timeTracking === true && !isCheckedIn && <StartCard />;
}

function StartCard() {
  const { navigate, isFocused } = useNavigation();
  const { userProfile } = useAuth();
  const { acting, start } = useAdminTimesheet();
  const [isOpen, setOpen] = useState(false);
  const { isSending: isStarting, run } = useSending();
  const [event, setEvent] = useState<LinkedEvent | null>(null);
  // The missed timesheets are asked for only while the sheet is open. With the sheet closed, null
  // takes the place of the read.
  const passes = useLoaded(isOpen ? missedTimesheetPasses() : null);

  // Opens the sheet with `setOpen`, because `show(true)` would clear the event that was just
  // chosen.
  const pickEvent = usePicker(searchPicker, 'adminEvent', (chosen) => {
    setEvent(chosen);
    setOpen(true);
  });

  // Each opening from the card and each close through here drops the linked event, so a link made
  // for one timesheet can't slip into the next.
  function show(isNowOpen: boolean) {
    setEvent(null);
    setOpen(isNowOpen);
  }

  const begin = ({ id, label, requiresGps }: AdminCategory) =>
    run(
      async () => {
        // The location comes before `start`, since it is sent along with it. If a category
        // requires one and none is obtained, nothing is started, and the sheet stays open with its
        // linked event for another try.
        const location = requiresGps ? await getRequiredLocation(`start "${label}"`) : null;
        if (requiresGps && !location) return;
        await start({ category: label, location, linkedEvent: event?.id });
        show(false);
        // Null means stay here, and an empty object means the tab without a screen. For
        // `scheduling`, a user at level 3 with the permission gets the screen "Scheduling", while
        // one at level 2 gets `{}` and lands on the tab alone.
        const destination = destinationOf(id, userProfile);
        // A user who has gone to another screen meanwhile stays there.
        if (destination && isFocused())
          navigate('MoreTab', destination.screen && { screen: destination.screen });
      },
      { failureTitle: 'Could not start timesheet' },
    );

  return (
    <Card pad={0} gap={0} padY="sm" style={{ overflow: 'hidden' }}>
      <ListRow
        icon="briefcase"
        iconColor={colors.hvRed}
        title="Start Admin Timesheet"
        subtitle="Track time outside a scheduled shift"
        onPress={() => show(true)}
      />
      <StartAdminTimesheetSheet
        visible={isOpen}
        onClose={() => show(false)}
        onSelect={(category) => void begin(category)}
        onSelectMissed={() => {
          // This screen can stay mounted behind the next one, so the sheet is closed before
          // leaving.
          show(false);
          navigate('MissedTimesheet');
        }}
        missedPasses={passes.data ?? null}
        acting={acting || isStarting}
        linkedEventLabel={event?.name}
        onLinkEvent={() => {
          // Hides the sheet but leaves the event alone. The picker's callback replaces it, or the
          // next `show` clears it.
          setOpen(false);
          pickEvent({ title: 'Link to event', searchType: 'event' });
        }}
      />
    </Card>
  );
}
