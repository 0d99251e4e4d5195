/*
 * Loads an event's crews, turnouts and log, and spreads them over three tabs. Tours of today minus
 * the dismissed ones form the shown tours; the staff rows are derived from those, so dismissing a
 * tour recomputes both tabs and their counts. The chosen tab and the dismissals live here, above
 * the tabs, and so survive switching between them. Units and staff share one combined loading
 * state, while the log tab has its own.
 */
import { useState } from 'react';

import { eventCrews, type UnitTour } from '@/api/turnout/crews';
import { isMissingAmong, staffRows, tourKey, toursOfToday } from '@/api/turnout/roster';
import { eventTurnouts, turnoutLog } from '@/api/turnout/turnouts';
import { IconButton } from '@/components/basics/IconButton';
import { FRAME_WIDTHS } from '@/components/screen/frameWidths';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { TabSelector } from '@/components/screen/TabSelector';
import { guardedFor } from '@/components/states/Guarded';
import { useLoaded, type Loaded } from '@/contexts/data/useLoaded';
import type { ScreenProps } from '@/lib/navigation/routes';
import { useNow } from '@/lib/time/useNow';
import { colors } from '@/theme/tokens';

import type { FieldOpsRoutes } from '../../routes';
import { runsUnits } from '../access';
import { LogTab } from './LogTab';
import { StaffTab } from './StaffTab';
import { UnitsTab } from './UnitsTab';

type Props = ScreenProps<FieldOpsRoutes, 'CrewTurnoutList'>;

export const CrewTurnoutListScreen = guardedFor({ feature: 'Turnout Roster', test: runsUnits })(Roster);

/** Where supervisors equip an event's crews, take the equipment back and put units into service. */
function Roster({ route, navigation }: Props) {
  const { eventId, eventName } = route.params;
  const now = useNow();
  const [chosen, setTab] = useState<string>();
  // Holds tour keys rather than tours, so a dismissal still applies when a reload brings new
  // objects for the same tours. It is local to this screen and is never sent anywhere.
  const [dismissed, setDismissed] = useState<readonly string[]>([]);
  const crews = useLoaded(eventCrews(eventId));
  const turnouts = useLoaded(eventTurnouts(eventId));
  const log = useLoaded(turnoutLog(eventId));

  const shownTours =
    crews.data &&
    toursOfToday(crews.data.tours, new Date(now)).filter((tour) => !dismissed.includes(tourKey(tour)));
  // Needs the crews and the turnouts. Until both have data it stays undefined, which the tab label
  // shows as no count instead of a zero.
  const staff =
    crews.data && shownTours && turnouts.data
      ? staffRows({ roster: crews.data.roster, turnouts: turnouts.data, shownTours })
      : undefined;
  // If equipment is missing after the last tour, the staff's tab opens. It stays open when the last item has come back.
  if (!chosen && staff && isMissingAmong(staff, shownTours!, now)) setTab('staff');
  // `chosen` stays undefined until a tap or the check above sets it, so late data can still open
  // the staff's tab. Setting it while rendering can't loop, as the check is skipped once a tab is
  // chosen.
  const tab = chosen ?? 'units';
  const reading = together(crews, turnouts);
  const dismiss = (tour: UnitTour) => setDismissed((before) => [...before, tourKey(tour)]);

  return (
    <Screen
      scroll={false}
      maxWidth={FRAME_WIDTHS.wide}
      header={
        <>
          <ScreenHeader
            title="Crew Turnout"
            subtitle={eventName}
            onBack={navigation.goBack}
            actions={
              <IconButton
                icon="add"
                label="Issue equipment"
                color={colors.white}
                background={colors.hvRed}
                onPress={() => navigation.navigate('CrewTurnoutWizard', { eventId })}
              />
            }
          />
          <TabSelector
            tabs={[
              { key: 'units', label: counted('Units', shownTours) },
              { key: 'staff', label: counted('Staff', staff) },
              { key: 'log', label: 'Activity Log' },
            ]}
            activeTab={tab}
            onTabPress={setTab}
          />
        </>
      }
    >
      {tab === 'units' ? (
        <UnitsTab
          reading={reading}
          eventId={eventId}
          tours={turnouts.data && shownTours}
          turnouts={turnouts.data ?? []}
          log={log.data ?? []}
          onDismiss={dismiss}
          onRestore={() => setDismissed([])}
        />
      ) : tab === 'staff' ? (
        <StaffTab reading={reading} eventId={eventId} rows={staff} />
      ) : (
        <LogTab log={log} />
      )}
    </Screen>
  );
}

/**
 * Three rows give “Units (3)” and an empty list gives “Units (0)”, but undefined rows give plain
 * “Units”.
 */
const counted = (label: string, rows: readonly unknown[] | undefined) =>
  rows ? `${label} (${rows.length})` : label;

export type Reading = Omit<Loaded<unknown>, 'data'>;

/** Crews and equipment only show together: a person without equipment must not look like one whose equipment didn't load. */
function together(one: Loaded<unknown>, other: Loaded<unknown>): Reading {
  // One failure or one running refresh marks the pair. For the age, the first reading's `oldSince`
  // wins if it has one, even when both do.
  return {
    failed: one.failed || other.failed,
    oldSince: one.oldSince ?? other.oldSince,
    isRefreshing: one.isRefreshing || other.isRefreshing,
    // Refreshes both, since either may be the one that failed.
    refresh() {
      one.refresh();
      other.refresh();
    },
  };
}
