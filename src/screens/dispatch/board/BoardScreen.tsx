/*
 * Lays out an event's dispatch board from two pieces of state: the chosen tab and the mode, which
 * says whether the lists, an incident or a form is open. From these and the number of columns it
 * works out which one or two views to mount under the shared header. The lists, forms and details
 * report back through callbacks that change the mode or the picked unit. The unit's action card
 * and its history lie outside the columns, so they work the same in either layout.
 */
import { useEffect, useState, type ReactNode } from 'react';

import type { CadEventChoice, CadUnitRow } from '@/api/dispatch/board';
import { deriveInitials } from '@/api/dispatch/creation';
import { Column, Row } from '@/components/basics/Box';
import { SectionTitle } from '@/components/basics/SectionTitle';
import { UnitHistoryBottomSheet } from '@/components/dispatch/UnitHistoryBottomSheet';
import { ClearOfSides } from '@/components/screen/ClearOfSides';
import { useColumns } from '@/components/screen/Columns';
import { FocusFollows } from '@/components/screen/FocusFollows';
import { useSettledTaps } from '@/components/screen/SettledTaps';
import { STICKY_HEADER_FADE_HEIGHT } from '@/components/screen/StickyHeader';
import { TabSelector } from '@/components/screen/TabSelector';
import { useResponsive } from '@/components/screen/useResponsive';
import { EmptyState } from '@/components/states/EmptyState';
import { NotLoaded } from '@/components/states/NotLoaded';
import { useBoard, useBoardLoading, useIncident, useOnBoard } from '@/contexts/dispatch/BoardProvider';
import { useAuth } from '@/contexts/session/AuthProvider';
import { playDispatchAlert } from '@/services/device/alertSound';

import { BoardHeader, PlusButton } from './BoardHeader';
import { IncidentDetail } from './IncidentDetail';
import { IncidentList, LocationList, UnitList } from './lists';
import { NewIncidentForm } from './NewIncidentForm';
import { NewLocationForm } from './NewLocationForm';
import { NewUnitForm } from './NewUnitForm';
import { StaysAwake } from './StaysAwake';
import { UnitActionCard } from './UnitActionCard';
import { useBoardMode, type BoardMode, type CreationMode } from './useBoardMode';
import { ringForWaiting } from './waitingCalls';

/**
 * Ties each tab to the mode that opens its form. `satisfies` checks the values but keeps the exact
 * keys, from which `Tab` is derived, so a new list starts with an entry here.
 */
const FORMS = {
  Incidents: 'new_incident',
  Units: 'new_unit',
  Locations: 'new_location',
} as const satisfies Record<string, CreationMode>;
type Tab = keyof typeof FORMS;

/**
 * The key is the tab's own name, which is why a pressed key can be cast back to `Tab`.
 */
const tabsNamed = (...names: Tab[]) => names.map((name) => ({ key: name, label: name }));

interface BoardScreenProps {
  event: CadEventChoice;
  startMode: BoardMode;
  /** Called when the dispatcher goes back from the board itself. */
  onLeave: () => void;
  /** Whether the dispatcher chose the event on this screen, and can choose another. */
  isChosenHere: boolean;
}

/** One event's board: its lists in tabs, or beside each other where there is room. */
export function BoardScreen({ event, startMode, onLeave, isChosenHere }: BoardScreenProps) {
  // Kept across a change of layout. On a wide screen 'Incidents' is no side tab, and the side
  // column then falls back to the units.
  const [tab, setTab] = useState<Tab>('Incidents');
  const [unitId, setUnitId] = useState<string | null>(null);
  // Held apart from `unitId` and as a whole row, so that the history stays open after the action
  // card has closed.
  const [historyOf, setHistoryOf] = useState<CadUnitRow | null>(null);
  const [headerHeight, setHeaderHeight] = useState(0);
  const { mode, isOnBoard, incidentId, ...go } = useBoardMode({
    start: startMode,
    leaveBoard: onLeave,
    staysOnScreen: isChosenHere,
  });
  // Null if the board has no row for the id, in which case the detail view says that the incident
  // no longer exists.
  const incident = useIncident(incidentId) ?? null;
  // On wide screens, completed incidents and the forms for units and locations open beside the list of incidents, so that
  // calls that still wait stay in sight.
  const isBesideIncidents =
    mode === 'new_unit' ||
    mode === 'new_location' ||
    (mode === 'incident_detail' && incident?.status === 'Completed');
  // Identifies what is open. An incident counts by its id, so moving from one incident to another
  // changes the text. Completing an open incident with the id "a1" turns "a1 false" into "a1
  // true", because it then moves to the other column.
  const part = `${incidentId ?? mode} ${isBesideIncidents}`;
  useSettledTaps(part);
  const isWide = useColumns({ most: 2 }) === 2;
  const { oldSince } = useBoardLoading();
  const { isTablet } = useResponsive();
  const { rows } = useBoard();
  // Runs again for each new `rows`, and whatever `ringForWaiting` returns serves as the effect's
  // cleanup. A sound that fails to play is ignored, so that it doesn't surface as an unhandled
  // rejection.
  useEffect(() => ringForWaiting(rows, () => void playDispatchAlert().catch(() => {})), [rows]);

  // The header lies over the content, so each view gets this distance to start below both the
  // header and its fade.
  const top = headerHeight + STICKY_HEADER_FADE_HEIGHT;
  const sideTab = tab === 'Locations' ? tab : 'Units';
  const subtitle = useCounts(isWide ? ['Incidents', sideTab] : [tab]);
  // On a wide screen the left column holds the incidents unless the mode takes their place, and
  // the right one holds the side tab unless the mode opens beside the incidents. So `new_unit`
  // gives 'Incidents' and 'new_unit', while `new_incident` gives 'new_incident' and the side tab.
  // A narrow screen has one entry: the tab while the board itself is open, otherwise the mode.
  const shown: (Tab | BoardMode)[] = isWide
    ? [isOnBoard || isBesideIncidents ? 'Incidents' : mode, isBesideIncidents ? mode : sideTab]
    : [isOnBoard ? tab : mode];
  const plusFor = (list: Tab) => <PlusButton list={list} onPress={() => go.create(FORMS[list])} />;

  // Has an entry for each tab and each mode, but only the elements named in `shown` get mounted.
  // The key on the incident's detail gives every incident a fresh component, so no state carries
  // over from the one before.
  const view = {
    Incidents: <IncidentList top={top} onOpen={go.openIncident} />,
    Units: <UnitList top={top} onOpen={setUnitId} />,
    Locations: <LocationList top={top} />,
    event_select: null,
    incident_detail: incident ? (
      <IncidentDetail key={incident.id} top={top} incident={incident} onOpenUnit={setUnitId} />
    ) : (
      <EmptyState title="This incident no longer exists" />
    ),
    new_incident: <NewIncidentForm top={top} onCreated={go.leaveForm} />,
    new_unit: <NewUnitForm top={top} onCreated={() => go.leaveForm()} />,
    new_location: <NewLocationForm top={top} onCreated={() => go.leaveForm()} />,
  };

  return (
    <FocusFollows part={part}>
      <Column fill background="background">
        <BoardHeader
          title={`CAD · ${event.name}`}
          subtitle={isOnBoard || isWide ? subtitle : undefined}
          oldSince={oldSince}
          onBack={go.goBack}
          onHeightChange={setHeaderHeight}
          action={isOnBoard && !isWide && plusFor(tab)}
        >
          {isWide ? (
            <Row gap="md">
              <Column fill padX="sm">
                <SectionTitle title="Incidents" action={plusFor('Incidents')} />
              </Column>
              <Row fill gap="sm">
                <Column fill>
                  <TabSelector
                    tabs={tabsNamed('Units', 'Locations')}
                    activeTab={sideTab}
                    onTabPress={(key) => {
                      // The tab is stored even when something is open beside the incidents, so the
                      // right list is there once that closes.
                      setTab(key as Tab);
                      // A form or a completed incident stands where the side list belongs, and has
                      // to close before the pressed tab can show.
                      if (isBesideIncidents) go.goBack();
                    }}
                  />
                </Column>
                {plusFor(sideTab)}
              </Row>
            </Row>
          ) : (
            isOnBoard && (
              <TabSelector
                tabs={tabsNamed('Incidents', 'Units', 'Locations')}
                activeTab={tab}
                onTabPress={(key) => setTab(key as Tab)}
              />
            )
          )}
        </BoardHeader>
        <ClearOfSides>
          <WhenLoaded top={top}>
            {/* The keys keep a form, its focus and what is being sent when somebody turns the tablet. */}
            <Row fill align="stretch">
              {shown.map((name) => (
                <Column key={name} fill>
                  {view[name]}
                </Column>
              ))}
            </Row>
          </WhenLoaded>
        </ClearOfSides>
        <UnitActionCard
          unitId={unitId}
          openIncident={incident}
          onClose={() => setUnitId(null)}
          onHistory={(unit) => {
            // Both changes happen in one handler, so React draws the closing card and the opening
            // history in the same pass.
            setUnitId(null);
            setHistoryOf(unit);
          }}
        />
        {isTablet && <StaysAwake />}
        <History unit={historyOf} eventKey={event.bubble_id} onClose={() => setHistoryOf(null)} />
      </Column>
    </FocusFollows>
  );
}

/**
 * Holds the views back until the board has loaded. Until then, or if loading fails, the loading
 * state takes their place, padded to start below the header.
 */
function WhenLoaded({ top, children }: { top: number; children: ReactNode }) {
  const loaded = useBoardLoading();
  const { isLoaded } = loaded;
  if (isLoaded) return children;
  return (
    <Column fill style={{ paddingTop: top }}>
      <NotLoaded {...loaded} failedTitle="Unable to load CAD data" />
    </Column>
  );
}

/** How much there is in the lists that show. */
function useCounts(lists: Tab[]): string {
  // Everything that isn't 'Completed' counts as active, including an incident without a status.
  const active = useOnBoard(
    ({ incidents }) => incidents.filter(({ status }) => status !== 'Completed').length,
  );
  // The counts are all read whichever lists show, because hooks can't depend on a condition.
  const units = useOnBoard((state) => state.units.length);
  const locations = useOnBoard((state) => state.locations.length);
  const texts = {
    Incidents: `${active} active`,
    Units: `${units} units`,
    Locations: `${locations} locations`,
  };
  // Three active incidents and five units on a wide screen give "3 active · 5 units".
  return lists.map((list) => texts[list]).join(' · ');
}

interface HistoryProps {
  /**
   * Null keeps the sheet hidden; it stays mounted either way.
   */
  unit: CadUnitRow | null;
  eventKey: string;
  onClose: () => void;
}

/**
 * The initials come from the first name, or from the email if the name is empty. With neither,
 * `deriveInitials` gets an empty text.
 */
function History({ unit, eventKey, onClose }: HistoryProps) {
  const { user } = useAuth();
  return (
    <UnitHistoryBottomSheet
      visible={unit !== null}
      unitId={unit?.id}
      unitLabel={unit?.unit_id_searchable ?? ''}
      eventId={eventKey}
      actorId={user?.userId ?? ''}
      actorInitials={deriveInitials(user?.firstName || user?.email || '')}
      onClose={onClose}
    />
  );
}
