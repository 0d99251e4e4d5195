import { useState } from 'react';

import { Avatar } from '../../components/Avatar';
import { Badge } from '../../components/Badge';
import { Column } from '../../components/Box';
import { CountBadge } from '../../components/CountBadge';
import { ListRow } from '../../components/ListRow';
import { RowGroup } from '../../components/RowGroup';
import { SearchField } from '../../components/SearchField';
import { EmptyState } from '../../components/EmptyState';
import { SwitchRow } from '../../components/SwitchRow';
import { Example } from './Example';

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
      <Example name="SearchField over a list">
        <CrewList />
      </Example>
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

function ignore() {}
