import { useState } from 'react';

import { Avatar } from '@/components/basics/Avatar';
import { Badge } from '@/components/basics/Badge';
import { Column } from '@/components/basics/Box';
import { Button } from '@/components/basics/Button';
import { Card } from '@/components/basics/Card';
import { CountBadge } from '@/components/basics/CountBadge';
import { SearchField } from '@/components/fields/SearchField';
import { ChoiceList } from '@/components/lists/ChoiceList';
import { ChoiceRow } from '@/components/lists/ChoiceRow';
import { ListRow } from '@/components/lists/ListRow';
import { LoadedList } from '@/components/lists/LoadedList';
import { MoveHandle } from '@/components/lists/MovableLines';
import { OptionRow } from '@/components/lists/OptionRow';
import { RowGroup } from '@/components/lists/RowGroup';
import { Strip } from '@/components/lists/Strip';
import { SwitchRow } from '@/components/lists/SwitchRow';
import { BottomSheetModal } from '@/components/overlays/BottomSheetModal';
import { useColumns } from '@/components/screen/Columns';
import { FRAME_WIDTHS } from '@/components/screen/frameWidths';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { UpcomingShiftCard } from '@/components/shifts/UpcomingShiftCard';
import { EmptyState } from '@/components/states/EmptyState';
import { useServerNow } from '@/contexts/data/useServerNow';
import { movedBehind } from '@/lib/state/movedBehind';
import { dayHeading } from '@/lib/time/dayHeading';
import { toggled } from '@/lib/toggled';

import { Example, ignore } from './Example';

const CREW = [
  { name: 'Dana Whitfield', role: 'Paramedic · Lead' },
  { name: 'Marcus de la Cruz', role: 'EMT' },
  { name: 'Priya Raman', role: 'Registered nurse' },
  {
    name: 'Wolfeschlegelsteinhausenbergerdorff Alexander',
    role: 'Emergency physician · Medical director on call',
  },
  { name: 'Sam Ode', role: 'EMT' },
];

const SHIFT = {
  shiftId: 'example',
  eventName: 'Harbor Lights Festival',
  startTime: new Date('2026-07-04T22:00:00Z'),
  endTime: new Date('2026-07-05T04:00:00Z'),
  timeZone: 'America/New_York',
  venueName: 'Riverside Arena',
  facilityName: 'Gate 4',
  shiftType: 'EMT',
  status: 'checkin_available',
  onPress: ignore,
} as const;

export function ListsPage() {
  const [alerts, setAlerts] = useState(true);
  return (
    <>
      <Example name="RowGroup, ListRow, SwitchRow">
        <Column gap="lg">
          <RowGroup title="Shift" note="Times are those of the venue.">
            <ListRow icon="location-outline" title="Venue" value="Riverside Arena" onPress={ignore} />
            <ListRow
              icon="time-outline"
              title="Starts"
              subtitle="Be there 15 minutes before"
              value="6:30 PM"
            />
            <ListRow
              icon="people-outline"
              title="Crew"
              subtitle="Everybody who has accepted, in the order in which they answered the invitation"
              value="12"
              onPress={ignore}
            />
            <SwitchRow
              icon="notifications-outline"
              title="Remind me"
              subtitle="An hour before it starts"
              value={alerts}
              onValueChange={setAlerts}
            />
            <ListRow
              icon="chatbubbles-outline"
              title="Messages"
              right={<CountBadge count={3} />}
              onPress={ignore}
            />
            <ListRow icon="lock-closed-outline" title="Pay details" disabled onPress={ignore} />
            <ListRow icon="close-circle-outline" title="Withdraw from shift" destructive onPress={ignore} />
          </RowGroup>
          <RowGroup>
            <ListRow title="Licence" value="Valid" valueColor="textPrimary" />
            <ListRow title="A title alone" onPress={ignore} />
          </RowGroup>
        </Column>
      </Example>
      <Example name="ChoiceList">
        <CrewChoice />
      </Example>
      <Example name="OptionRow">
        <Roles />
      </Example>
      <Example name="ChoiceRow">
        <ChoiceRow
          icon="calendar-outline"
          color="primary"
          title="Another day"
          subtitle="Your place goes to someone else"
          onPress={ignore}
        />
      </Example>
      <Example name="Strip">
        <Strip>
          {CREW.map(({ name }) => (
            <Badge key={name} label={name} />
          ))}
        </Strip>
      </Example>
      <Example name="UpcomingShiftCard">
        <UpcomingShiftCard {...SHIFT} onCheckIn={ignore} />
      </Example>
      <Example name="LoadedList">
        <LongLists />
      </Example>
      <Example name="LoadedList in an order of one's own">
        <Errands />
      </Example>
      <Example name="SearchField over a list">
        <CrewList />
      </Example>
    </>
  );
}

function CrewChoice() {
  const [isOpen, setOpen] = useState(false);
  const [search, setSearch] = useState('');
  const [chosen, setChosen] = useState<readonly string[]>([]);
  const close = () => setOpen(false);
  return (
    <>
      <Button kind="secondary" label="Choose the crew" onPress={() => setOpen(true)} />
      <BottomSheetModal visible={isOpen} onClose={close} backgroundColor="background">
        <ScreenHeader title="Crew" rightLabel="Done" onRightPress={close} />
        <ChoiceList
          data={CREW.filter(({ name }) => name.toLowerCase().includes(search.toLowerCase()))}
          failed={false}
          isRefreshing={false}
          refresh={ignore}
          keyOf={({ name }) => name}
          headingOf={({ role }) => role.split(' · ')[0]!}
          choiceOf={({ name, role }) => ({ title: name, hint: role })}
          isChosen={({ name }) => chosen.includes(name)}
          isOneOfMany
          onChoose={({ name }) => setChosen(toggled(chosen, name))}
          search={{ text: search, onChangeText: setSearch, placeholder: 'Search crew' }}
          empty={<EmptyState icon="search" title="Nobody found" />}
        />
      </BottomSheetModal>
    </>
  );
}

function Roles() {
  const [chosen, setChosen] = useState('EMT');
  return (
    <RowGroup>
      {['EMT', 'Paramedic', 'Registered nurse'].map((role) => (
        <OptionRow key={role} label={role} selected={role === chosen} onPress={() => setChosen(role)} />
      ))}
    </RowGroup>
  );
}

const SHIFTS = Array.from({ length: 1000 }, (_, index) => ({
  ...SHIFT,
  eventName: `Event ${index + 1}`,
  startTime: new Date(Date.now() + index * 9 * 60 * 60 * 1000),
}));

function LongLists() {
  const [open, setOpen] = useState<'cards' | 'rows' | null>(null);
  const columns = useColumns();
  const now = useServerNow();
  const close = () => setOpen(null);
  const list = {
    data: SHIFTS,
    failed: false,
    isRefreshing: false,
    refresh: ignore,
    keyOf: ({ eventName }: (typeof SHIFTS)[number]) => eventName,
    headingOf: ({ startTime, timeZone }: (typeof SHIFTS)[number]) => dayHeading(startTime, timeZone, now),
    empty: <EmptyState title="No shifts" />,
  };
  return (
    <>
      <Button kind="secondary" label="A thousand shifts" onPress={() => setOpen('cards')} />
      <Button kind="secondary" label="As rows of a card" onPress={() => setOpen('rows')} />
      <BottomSheetModal visible={open !== null} onClose={close} backgroundColor="background">
        <ScreenHeader title="Shifts" rightLabel="Done" onRightPress={close} />
        {open === 'cards' ? (
          <LoadedList
            {...list}
            columns={columns}
            maxWidth={FRAME_WIDTHS.wide}
            renderItem={(shift) => <UpcomingShiftCard {...shift} />}
          />
        ) : (
          <LoadedList
            {...list}
            isCard
            renderItem={({ eventName, venueName }) => (
              <ListRow title={eventName} subtitle={venueName} onPress={ignore} />
            )}
          />
        )}
      </BottomSheetModal>
    </>
  );
}

function Errands() {
  const [isOpen, setOpen] = useState(false);
  const [errands, setErrands] = useState(() =>
    Array.from({ length: 300 }, (_, index) => `Errand ${index + 1}`),
  );
  const close = () => setOpen(false);
  return (
    <>
      <Button kind="secondary" label="Put 300 errands in order" onPress={() => setOpen(true)} />
      <BottomSheetModal visible={isOpen} onClose={close} backgroundColor="background">
        <ScreenHeader title="Errands" rightLabel="Done" onRightPress={close} />
        <LoadedList
          data={errands}
          failed={false}
          isRefreshing={false}
          refresh={ignore}
          keyOf={(name) => name}
          renderItem={(name) => (
            <Card>
              <ListRow title={name} right={<MoveHandle name={name} />} />
            </Card>
          )}
          onMove={(name, after) => setErrands(movedBehind(errands, name, after))}
          empty={<EmptyState title="No errands" />}
        />
      </BottomSheetModal>
    </>
  );
}

function CrewList() {
  const [search, setSearch] = useState('');
  const found = CREW.filter(({ name }) => name.toLowerCase().includes(search.trim().toLowerCase()));
  return (
    <Column gap="md">
      <SearchField value={search} onChangeText={setSearch} placeholder="Search crew" />
      {found.length === 0 ? (
        <EmptyState icon="search" title="Nobody found" message={`No crew member is called “${search}”.`} />
      ) : (
        <RowGroup>
          {found.map(({ name, role }, index) => (
            <ListRow
              key={name}
              left={<Avatar name={name} />}
              title={name}
              subtitle={role}
              right={
                index % 2 ? <Badge label="Invited" tone="info" /> : <Badge label="On duty" tone="success" />
              }
              onPress={ignore}
            />
          ))}
        </RowGroup>
      )}
    </Column>
  );
}
