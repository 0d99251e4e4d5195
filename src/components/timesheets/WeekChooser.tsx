import { useState } from 'react';

import type { DaySummary } from '@/api/timesheets/status';
import { useNow } from '@/lib/time/useNow';
import { addDays, getWeekStart } from '@/lib/time/week';

import { WeekPickerSheet } from './WeekPickerSheet';
import { WeekStrip } from './WeekStrip';

interface WeekChooserProps {
  /** The first moment of the week's Monday on this device. */
  weekStart: Date;
  onChange: (weekStart: Date) => void;
  daySummary: readonly DaySummary[];
}

/** The week that shows, and the way to others. Its arrows lead no further than the current week. */
export function WeekChooser({ weekStart, onChange, daySummary }: WeekChooserProps) {
  const [isPicking, setPicking] = useState(false);
  // The screen may stay open while a new week begins.
  const thisWeek = getWeekStart(new Date(useNow()));
  const nextWeek = addDays(weekStart, 7);
  return (
    <>
      <WeekStrip
        weekStart={weekStart}
        daySummary={daySummary}
        isCurrentWeek={weekStart.getTime() === thisWeek.getTime()}
        canGoNext={nextWeek <= thisWeek}
        onPrevWeek={() => onChange(addDays(weekStart, -7))}
        onNextWeek={() => onChange(nextWeek)}
        onWeekTitlePress={() => setPicking(true)}
      />
      <WeekPickerSheet
        visible={isPicking}
        currentWeekStart={weekStart}
        daySummary={daySummary}
        onSelectWeek={onChange}
        onClose={() => setPicking(false)}
      />
    </>
  );
}
