import { useIsFocused, useNavigation } from '@react-navigation/native';
import { useState } from 'react';

import { findAdminCategory } from '@/api/timesheets/adminCategories';
import type { AdminTimesheet } from '@/api/timesheets/adminTimesheets';
import { isEndOverdue } from '@/api/timesheets/missingEnd';
import { otherEndOfHours, SAME_TIME_MS } from '@/contexts/shifts/useShiftRoad';
import { useAdminTimesheet } from '@/contexts/timesheets/AdminTimesheetProvider';
import { showAlert } from '@/services/alert';
import { askFirst } from '@/services/ask';
import { attempt } from '@/services/attempt';
import { getRequiredLocation } from '@/services/location/requiredLocation';
import { serverTime } from '@/services/serverClock';

import { AdminTimesheetActionsSheet } from './AdminTimesheetActionsSheet';
import { AdminTimesheetBanner } from './AdminTimesheetBanner';

interface RunningAdminTimesheetProps {
  marginTop?: number;
}

/**
 * The banner of the office work that is running, with everything that the user can do about it. Draws nothing if none is
 * running.
 */
export function RunningAdminTimesheet({ marginTop }: RunningAdminTimesheetProps) {
  const { activeAdmin } = useAdminTimesheet();
  // If office work is ended elsewhere while its sheet is open, the key keeps the sheet from opening again for the next one.
  return activeAdmin && <Running key={activeAdmin.id} entry={activeAdmin} marginTop={marginTop} />;
}

function Running({ entry, marginTop }: RunningAdminTimesheetProps & { entry: AdminTimesheet }) {
  const { navigate } = useNavigation();
  const isFocused = useIsFocused();
  const { acting, update, end } = useAdminTimesheet();
  const [isOpen, setOpen] = useState(false);

  async function finish() {
    const needsPlace = findAdminCategory(entry.category)?.requiresGps;
    const location = needsPlace ? await getRequiredLocation('end your admin timesheet') : null;
    const leftAt = serverTime();
    const ended = await end(location);
    if (ended && Date.parse(ended) < leftAt - SAME_TIME_MS) {
      showAlert('Hours already ended', otherEndOfHours(ended, entry.eventTimeZone));
    }
    setOpen(false);
  }

  function askToFinish() {
    // Office work that was begun on Friday and forgotten would include the weekend. Its page asks when the work really
    // ended.
    if (isEndOverdue(entry, serverTime())) {
      setOpen(false);
      navigate('TimesheetDetail', { entryId: entry.id });
      return;
    }
    const place = findAdminCategory(entry.category)?.requiresGps ? ' and current location, then' : ' and';
    askFirst('End Admin Timesheet?', `This will record your end time${place} submit the entry for review.`, {
      yes: 'End',
      isDestructive: true,
      then: () =>
        attempt(finish, {
          failureTitle: 'Could not end timesheet',
          then: () => navigate('MyTimesheets'),
        }),
    });
  }

  function editNotes() {
    // The sheet is open again when the user comes back from the notes.
    setOpen(true);
    const { id: entryId, notes: currentNotes = null, category } = entry;
    navigate('AdminNotes', { entryId, currentNotes, category });
  }

  async function changeCategory(category: string) {
    await attempt(() => update(entry.id, { category }), { failureTitle: 'Could not update category' });
  }

  return (
    <>
      <AdminTimesheetBanner entry={entry} marginTop={marginTop} onPress={() => setOpen(true)} />
      <AdminTimesheetActionsSheet
        visible={isOpen && isFocused}
        entry={entry}
        acting={acting}
        onClose={() => setOpen(false)}
        onChangeCategory={changeCategory}
        onEditNotes={editNotes}
        onEnd={askToFinish}
      />
    </>
  );
}
