import type { Timesheet } from '@/api/timesheets/timesheet';
import { tint } from '@/theme/tint';
import { colors } from '@/theme/tokens';

import { Column } from '../basics/Box';
import { Icon, type IconName } from '../basics/Icon';
import { adminIconOf } from './adminLooks';

/** Tells shifts, office work and calls apart at a glance. */
export function EntryIcon({ entry }: { entry: Timesheet }) {
  const isShift = entry.type === 'shift';
  return (
    <Column
      center
      radius="sm"
      background={isShift ? 'inputBackground' : tint(colors.hvRed, '20')}
      style={{ width: 36, height: 36 }}
    >
      <Icon name={iconOf(entry)} color={isShift ? 'textMuted' : colors.hvRed} />
    </Column>
  );
}

function iconOf(entry: Timesheet): IconName {
  if (entry.type === 'admin') return adminIconOf(entry);
  return entry.type === 'call' ? 'call-outline' : 'calendar-outline';
}
