import { useNavigation, useRoute, type NavigationProp, type RouteProp } from '@react-navigation/native';
import { useState } from 'react';

import { eventUnits, type CadUnit } from '@/api/dispatch/units';
import { isUnitOOS } from '@/api/dispatch/vocabulary';
import { Column, Row } from '@/components/basics/Box';
import { Card } from '@/components/basics/Card';
import { Icon } from '@/components/basics/Icon';
import { IconButton } from '@/components/basics/IconButton';
import { Text } from '@/components/basics/Text';
import { Touchable } from '@/components/basics/Touchable';
import { useStatusInk } from '@/components/basics/useColor';
import { useIsTight } from '@/components/basics/useTextRoom';
import { Figure } from '@/components/dispatch/Figure';
import { SearchField } from '@/components/fields/SearchField';
import { LoadedList } from '@/components/lists/LoadedList';
import { useColumns } from '@/components/screen/Columns';
import { FRAME_WIDTHS } from '@/components/screen/frameWidths';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { EmptyState } from '@/components/states/EmptyState';
import { LoadingState } from '@/components/states/LoadingState';
import { useLoaded } from '@/contexts/data/useLoaded';
import { colors } from '@/theme/tokens';

import type { DispatchRoutes } from '../routes';

import { UnitChip } from './UnitChip';
import { getStatusColor } from './unitStatusColors';

export function UnitAssignmentsScreen() {
  const navigation = useNavigation<NavigationProp<DispatchRoutes>>();
  const { eventId, eventName } = useRoute<RouteProp<DispatchRoutes, 'UnitAssignments'>>().params;
  const { data: units, ...state } = useLoaded(eventUnits(eventId));
  const [search, setSearch] = useState('');
  const columns = useColumns();
  const edit = (unitId: string | null) => navigation.navigate('UnitDetail', { unitId, eventId, eventName });

  return (
    <Column fill background="background">
      <ScreenHeader
        title="Unit Assignments"
        subtitle={eventName}
        onBack={navigation.goBack}
        actions={
          <IconButton
            icon="add"
            label="Add unit"
            color={colors.white}
            background={colors.hvRed}
            onPress={() => edit(null)}
          />
        }
      />
      <LoadedList
        {...state}
        data={units && matching(units, search)}
        keyOf={(unit) => unit.id}
        renderItem={(unit) => <UnitRow unit={unit} onPress={() => edit(unit.id)} />}
        columns={columns}
        maxWidth={FRAME_WIDTHS.wide}
        placeholder={<LoadingState label="Loading units..." />}
        failedMessage="Failed to load units. Please try again."
        empty={
          search.trim() ? (
            <EmptyState icon="car-outline" title="No matching units" message="Try a different search term." />
          ) : (
            <EmptyState
              icon="car-outline"
              title="No units assigned"
              message="No units are currently assigned to this event."
            />
          )
        }
      >
        <Column gap="md">
          {units && units.length > 0 && <Counts units={units} />}
          <SearchField placeholder="Search units..." value={search} onChangeText={setSearch} />
        </Column>
      </LoadedList>
    </Column>
  );
}

function matching(units: CadUnit[], search: string): CadUnit[] {
  const wanted = search.trim().toLowerCase();
  return units.filter(({ unitIdSearchable, unitType, status }) =>
    [unitIdSearchable, unitType, status].some((text) => text.toLowerCase().includes(wanted)),
  );
}

function Counts({ units }: { units: CadUnit[] }) {
  const isWaiting = ({ status }: CadUnit) => status === 'Available' || status === 'Start of Shift';
  const waiting = units.filter(isWaiting).length;
  const out = units.filter(({ status }) => isUnitOOS(status)).length;
  return (
    <Card isRow wrap align="start">
      <Count label="Total" value={units.length} />
      <Count label="Available" value={waiting} color="#338a16" />
      <Count label="Active" value={units.length - waiting - out} color="#ff5100" />
      <Count label="OOS" value={out} color="#666666" />
    </Card>
  );
}

function Count({ label, value, color }: { label: string; value: number; color?: string }) {
  const ink = useStatusInk(color ?? '#000000');
  return (
    <Figure
      label={label}
      value={value}
      color={color ? ink : 'textPrimary'}
      style={{ flexGrow: 1, flexBasis: useIsTight() ? '40%' : '20%' }}
    />
  );
}

function UnitRow({ unit, onPress }: { unit: CadUnit; onPress: () => void }) {
  const { status, post, unitType, assetType, crew } = unit;
  const ink = useStatusInk(getStatusColor(status));
  const isAvailable = status === 'Available';
  const isTight = useIsTight();
  const texts = (
    <Column fill={!isTight} gap={2} style={{ minWidth: 0 }}>
      <Text weight="semiBold" color={isAvailable ? 'textPrimary' : ink}>
        {isAvailable ? post || 'No post assigned' : status.replace('OOS - ', '')}
      </Text>
      <Text size="note" color="textSecondary">
        {[unitType || 'No type', assetType].filter(Boolean).join(' · ')}
      </Text>
    </Column>
  );
  return (
    <Touchable onPress={onPress}>
      <Card>
        <Row gap={12}>
          <UnitChip callSign={unit.unitIdSearchable || '?'} unitType={unitType} status={status} />
          {isTight ? <Column fill /> : texts}
          <Row gap="xs" role="img" aria-label={`Crew of ${crew.length}`}>
            <Icon name="people-outline" size={16} color="iconSecondary" />
            <Text size="note" color="textSecondary">
              {crew.length}
            </Text>
          </Row>
          <Icon name="chevron-forward" color="textQuiet" />
        </Row>
        {isTight && texts}
      </Card>
    </Touchable>
  );
}
