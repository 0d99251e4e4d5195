import { useState } from 'react';

import { Avatar } from '../../components/basics/Avatar';
import { Badge } from '../../components/basics/Badge';
import { Column } from '../../components/basics/Box';
import { Button } from '../../components/basics/Button';
import { CountBadge } from '../../components/basics/CountBadge';
import { SearchField } from '../../components/fields/SearchField';
import { ListRow } from '../../components/lists/ListRow';
import { LoadedList } from '../../components/lists/LoadedList';
import { OptionRow } from '../../components/lists/OptionRow';
import { RowGroup } from '../../components/lists/RowGroup';
import { SwitchRow } from '../../components/lists/SwitchRow';
import { BottomSheetModal } from '../../components/overlays/BottomSheetModal';
import { ScreenHeader } from '../../components/screen/ScreenHeader';
import { ShiftCard } from '../../components/shifts/ShiftCard';
import { EmptyState } from '../../components/states/EmptyState';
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
  eventName: 'Harbor Lights Festival',
  startDate: '2026-07-04T22:00:00Z',
  endDate: '2026-07-05T04:00:00Z',
  timeZone: 'America/New_York',
  venueName: 'Riverside Arena',
  facilityName: 'Gate 4',
  shiftType: 'EMT',
  status: 'not_checked_in',
  confirmed: true,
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
      <Example name="OptionRow">
        <Roles />
      </Example>
      <Example name="ShiftCard">
        <ShiftCard shift={SHIFT}>
          <Button label="Check in" onPress={ignore} />
        </ShiftCard>
      </Example>
      <Example name="LoadedList">
        <LongList />
      </Example>
      <Example name="SearchField over a list">
        <CrewList />
      </Example>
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

function LongList() {
  const [isOpen, setOpen] = useState(false);
  const close = () => setOpen(false);
  return (
    <>
      <Button kind="secondary" label="A thousand shifts" onPress={() => setOpen(true)} />
      <BottomSheetModal visible={isOpen} onClose={close} backgroundColor="background">
        <ScreenHeader title="Shifts" rightLabel="Done" onRightPress={close} />
        <LoadedList
          data={Array.from({ length: 1000 }, (_, index) => ({ ...SHIFT, eventName: `Event ${index + 1}` }))}
          failed={false}
          isRefreshing={false}
          refresh={ignore}
          keyOf={({ eventName }) => eventName}
          renderItem={(shift) => <ShiftCard shift={shift} />}
          empty={<EmptyState title="No shifts" />}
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
