import { eventUnits } from '@/api/dispatch/units';
import { Badge } from '@/components/basics/Badge';
import { Column } from '@/components/basics/Box';
import { usePicker } from '@/components/editors/usePicker';
import { ListRow } from '@/components/lists/ListRow';
import { RowGroup } from '@/components/lists/RowGroup';
import { unitForm } from '@/components/scheduling/placePickers';
import { NotLoaded } from '@/components/states/NotLoaded';
import { useLoaded } from '@/contexts/data/useLoaded';

import type { SettingsPart } from './EventSettingsScreen';
import { NonePlaced, PlacesTitle } from './places';

const STATUS_COLORS: Partial<Record<string, string>> = {
  Available: '#17DB4E',
  'Start of Shift': '#17DB4E',
  Assigned: '#2659D2',
  'En Route': '#FAB515',
  'On Scene': '#FAB515',
};

export function UnitsSection({ event, userCanEdit }: SettingsPart) {
  const { bubble_id: eventId } = event;
  const loaded = useLoaded(eventUnits(eventId));
  const { data } = loaded;
  // A unit that the form has saved loads by itself.
  const openForm = usePicker(unitForm, 'event_settings_unit', () => undefined);
  const add = userCanEdit ? () => openForm({ eventId }) : undefined;
  if (!data) return <NotLoaded {...loaded} failedTitle="Failed to load units." />;
  return (
    <Column gap="md">
      <PlacesTitle title="Units" onAdd={add} />
      {data.length === 0 ? (
        <NonePlaced text="No units yet." onAdd={add} />
      ) : (
        <RowGroup>
          {data.map(({ id, unitIdSearchable, unitType, status }) => (
            <ListRow
              key={id}
              title={unitIdSearchable}
              subtitle={unitType}
              badge={<Badge label={status} tone={STATUS_COLORS[status] ?? '#7A7A7A'} />}
            />
          ))}
        </RowGroup>
      )}
    </Column>
  );
}
