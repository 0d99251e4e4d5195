/*
 * Offers the kinds of office work as rows, and a tap on one hands that category to the caller at
 * once, with no further button. Two more parts appear only if the caller passes their handlers: a
 * link to an event above the kinds, and the way to hand in forgotten hours below them. While the
 * start is under way, all rows are disabled, the sheet refuses to close and a busy cover lies over
 * it.
 */
import { ScrollView } from 'react-native';

import { ADMIN_CATEGORIES, type AdminCategory } from '@/api/timesheets/adminCategories';
import type { MissedTimesheetPasses } from '@/api/timesheets/missed';
import { spacing } from '@/theme/tokens';

import { Column } from '../basics/Box';
import { Icon } from '../basics/Icon';
import { Text } from '../basics/Text';
import { RowGroup } from '../lists/RowGroup';
import { RisingSheet } from '../overlays/RisingSheet';
import { SheetBusy } from './SheetBusy';
import { SheetRow } from './SheetRow';

interface StartAdminTimesheetSheetProps {
  visible: boolean;
  onClose: () => void;
  onSelect: (category: AdminCategory) => void;
  /** Without it, forgotten hours can't be handed in here. */
  onSelectMissed?: () => void;
  /** How often the user may still hand in forgotten hours. Null while that isn't known. */
  missedPasses: MissedTimesheetPasses | null;
  /** While office work is being started. */
  acting?: boolean;
  /**
   * Null, undefined and an empty text all show as "None".
   */
  linkedEventLabel?: string | null;
  /** Without it no event can be linked. */
  onLinkEvent?: () => void;
}

/** The sheet that starts office work, with a tap on its kind. */
export function StartAdminTimesheetSheet({
  visible,
  onClose,
  onSelect,
  onSelectMissed,
  missedPasses,
  acting = false,
  linkedEventLabel,
  onLinkEvent,
}: StartAdminTimesheetSheetProps) {
  // Closing is ignored while acting, so the sheet can't vanish before the start has succeeded or
  // failed.
  return (
    <RisingSheet visible={visible} onClose={() => !acting && onClose()}>
      <Column gap="xs" padX="md" style={{ paddingBottom: 12 }}>
        <Text size="title" weight="bold" heading={1}>
          Start Admin Timesheet
        </Text>
        <Text size="label" color="textQuiet">
          Pick what you&apos;ll be working on. The timer starts immediately — you can edit details after.
        </Text>
      </Column>
      <ScrollView
        style={{ flexShrink: 1 }}
        contentContainerStyle={{ gap: spacing.md, paddingHorizontal: spacing.md, paddingBottom: spacing.sm }}
      >
        {onLinkEvent && (
          <RowGroup>
            <SheetRow
              icon="calendar-outline"
              iconColor="iconSecondary"
              title="Link to event"
              subtitle={linkedEventLabel || 'None'}
              right={<Icon name="chevron-forward" color="textQuiet" />}
              disabled={acting}
              onPress={onLinkEvent}
            />
          </RowGroup>
        )}
        <RowGroup>
          {ADMIN_CATEGORIES.map((category) => (
            <SheetRow
              key={category.id}
              icon={category.icon}
              title={category.label}
              subtitle={category.requiresGps ? 'Records location' : undefined}
              says={`Start ${category.label} timesheet`}
              disabled={acting}
              onPress={() => onSelect(category)}
            />
          ))}
        </RowGroup>
        {onSelectMissed && <Missed passes={missedPasses} acting={acting} onPress={onSelectMissed} />}
      </ScrollView>
      {acting && <SheetBusy label="Starting timesheet…" />}
    </RisingSheet>
  );
}

interface MissedProps {
  passes: MissedTimesheetPasses | null;
  acting: boolean;
  onPress: () => void;
}

/**
 * The row for forgotten hours. It stays visible when it can't be used, so that its subtitle can
 * tell why.
 */
function Missed({ passes, acting, onPress }: MissedProps) {
  // Unknown passes count as none: until they have loaded, the row is disabled and has no arrow.
  const isOpen = passes !== null && passes.remaining > 0;
  return (
    <RowGroup title="Forgot to clock in?">
      <SheetRow
        icon="pencil-outline"
        title="Submit a Missed Timesheet"
        subtitle={describePasses(passes)}
        says="Submit a missed timesheet"
        right={isOpen && <Icon name="chevron-forward" color="textQuiet" />}
        disabled={!isOpen || acting}
        onPress={onPress}
      />
    </RowGroup>
  );
}

/**
 * The order of the checks matters: null has to be caught before remaining is read.
 */
function describePasses(passes: MissedTimesheetPasses | null): string {
  if (!passes) return 'Loading passes…';
  // The same limit as in Missed, turned round: whatever isn't above 0 disables the row and gets
  // this text.
  if (passes.remaining <= 0) return 'Out of passes this week. Refreshes Sunday.';
  // With 1 remaining and a limit of 2 this reads "1 of 2 passes left this week".
  return `${passes.remaining} of ${passes.limit} passes left this week`;
}
