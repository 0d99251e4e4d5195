import type { UserSearchFilters } from '@/api/accounts/accounts';
import { ACCESS_LEVELS, ROLE_OPTIONS } from '@/api/accounts/vocabulary';
import { DIVISIONS } from '@/api/divisions';
import { getStateDropdownOptions, usStates } from '@/api/usStates';
import { Button } from '@/components/basics/Button';
import { Card } from '@/components/basics/Card';
import { DropdownField } from '@/components/fields/DropdownField';
import { Segments } from '@/components/fields/Segments';
import { SwitchRow } from '@/components/lists/SwitchRow';
import { FormColumns } from '@/components/screen/Columns';
import { useLoaded } from '@/contexts/data/useLoaded';

const STATUSES = [
  { key: 'all', label: 'All' },
  { key: 'active', label: 'Active' },
  { key: 'inactive', label: 'Inactive' },
] as const;

const LEVEL_OPTIONS = ACCESS_LEVELS.map(({ number, label }) => ({ label, value: String(number) }));

interface UserFilterPanelProps {
  filters: UserSearchFilters;
  onFiltersChange: (filters: UserSearchFilters) => void;
  onClearFilters: () => void;
}

/** Narrows a list of people. */
export function UserFilterPanel({ filters, onFiltersChange, onClearFilters }: UserFilterPanelProps) {
  const change = (changes: UserSearchFilters) => onFiltersChange({ ...filters, ...changes });
  const { role, division, homeState, levelNumber, status = 'all', checkedIn = false } = filters;
  const { data: states } = useLoaded(usStates());
  const isNarrowed = role || division || homeState || levelNumber || status !== 'all' || checkedIn;
  return (
    <Card gap="md">
      <Segments
        label="Status"
        options={STATUSES}
        value={status}
        onChange={(chosen) => change({ status: chosen })}
      />
      <SwitchRow
        isFlush
        title="Currently On Shift Only"
        value={checkedIn}
        onValueChange={(isWanted) => change({ checkedIn: isWanted })}
      />
      <FormColumns>
        <DropdownField
          label="Role"
          options={[{ label: 'All Roles', value: '' }, ...ROLE_OPTIONS]}
          value={role ?? ''}
          onValueChange={(value) => change({ role: value || undefined })}
        />
        <DropdownField
          label="Access Level"
          options={[{ label: 'All Levels', value: '' }, ...LEVEL_OPTIONS]}
          value={levelNumber ? String(levelNumber) : ''}
          onValueChange={(value) => change({ levelNumber: Number(value) || undefined })}
        />
        <DropdownField
          label="Division"
          options={[{ label: 'All Divisions', value: '' }, ...DIVISIONS]}
          value={division ?? ''}
          onValueChange={(value) => change({ division: value || undefined })}
        />
        <DropdownField
          label="Home State"
          options={[{ label: 'All States', value: '' }, ...(states ? getStateDropdownOptions() : [])]}
          value={homeState ?? ''}
          onValueChange={(value) => change({ homeState: value || undefined })}
        />
      </FormColumns>
      {isNarrowed && <Button kind="plain" label="Clear All Filters" onPress={onClearFilters} />}
    </Card>
  );
}
