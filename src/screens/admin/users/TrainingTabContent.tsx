import { abbreviationOf } from '@/api/accounts/form';
import { accessLock, ROLE_OPTIONS } from '@/api/accounts/vocabulary';
import { getAllStates, getStateById, sortStatesPopularFirst } from '@/api/usStates';
import { Badge } from '@/components/basics/Badge';
import { Column } from '@/components/basics/Box';
import { DropdownField } from '@/components/fields/DropdownField';
import { useAuth } from '@/contexts/session/AuthProvider';

import type { AccountTabProps } from './DetailsTabContent';
import { MultiSelectField } from './MultiSelectField';
import { TrainingReviews } from './TrainingReviews';

/** What somebody may work as, and where. */
export function TrainingTabContent({ user, form, values }: AccountTabProps) {
  const { userProfile: editor } = useAuth();
  const lock = editor?.id === user.id ? accessLock(editor, user) : null;
  const home = getStateById(values.homeStateId);
  const homeRegion = abbreviationOf(values.homeStateId);
  const regions = sortStatesPopularFirst(getAllStates())
    .filter(({ id }) => id !== home?.id)
    .map(({ name, abbreviation }) => ({ label: name, value: abbreviation }));
  return (
    <Column gap="lg">
      <DropdownField
        label="Primary Role"
        placeholder="Select primary role..."
        helperText={lock ?? 'The main role assigned to this provider'}
        disabled={lock !== null}
        options={ROLE_OPTIONS}
        value={values.primaryRole}
        onValueChange={(role) => form.set('primaryRole', role)}
      />
      <MultiSelectField
        label="Approved Roles"
        placeholder="Add role..."
        helperText={lock ?? 'Additional roles this provider is qualified to work.'}
        disabled={lock !== null}
        options={ROLE_OPTIONS.filter(({ value }) => value !== values.primaryRole)}
        selectedValues={values.approvedRoles}
        onValuesChange={(roles) => form.set('approvedRoles', roles)}
      />
      <Column gap="sm">
        <MultiSelectField
          label="Authorized Regions"
          placeholder="Add region..."
          helperText="US states where this provider is authorized to work."
          options={regions}
          selectedValues={values.authorizedRegions.filter((state) => state !== homeRegion)}
          onValuesChange={(states) => form.set('authorizedRegions', [homeRegion, ...states].filter(Boolean))}
        />
        {home && <Badge icon="home" label={`${home.name} (Home)`} />}
      </Column>
      <TrainingReviews title="Submitted Trainings" userId={user.id} />
    </Column>
  );
}
