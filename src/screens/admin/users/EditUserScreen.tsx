import { useState } from 'react';

import { account, adminUpdateUser, nameOf, type AdminUserDetail } from '@/api/accounts/accounts';
import { formOf, updatesOf, type AccountForm } from '@/api/accounts/form';
import { ACCESS_LEVELS, PERMISSION_FLAGS, PERMISSION_KEYS } from '@/api/accounts/vocabulary';
import { getStateNameById, usStates } from '@/api/usStates';
import { Button } from '@/components/basics/Button';
import { FormFields } from '@/components/forms/FormFields';
import { useForm } from '@/components/forms/useForm';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { TabSelector } from '@/components/screen/TabSelector';
import { NotLoaded } from '@/components/states/NotLoaded';
import { useLoaded } from '@/contexts/data/useLoaded';
import type { ScreenProps } from '@/lib/navigation/routes';
import { loadNow } from '@/services/data/reads';

import type { AdminRoutes } from '../routes';
import { forPeopleManagers } from './access';
import { AccessTabContent } from './AccessTabContent';
import { DetailsTabContent } from './DetailsTabContent';
import { TrainingTabContent } from './TrainingTabContent';

const TABS = [
  { key: 'details', label: 'Details' },
  { key: 'training', label: 'Training' },
  { key: 'access', label: 'Access' },
];

const FIELDS: Partial<Record<string, readonly (keyof AccountForm)[]>> = {
  training: ['primaryRole', 'approvedRoles', 'authorizedRegions'],
  access: ['status', 'levelNumber', 'division', ...PERMISSION_KEYS],
};
const tabOf = (field: string) =>
  TABS.find(({ key }) => FIELDS[key]?.some((name) => name === field))?.key ?? 'details';

const LABELS = {
  email: 'E-mail',
  levelNumber: 'Access Level',
  ...Object.fromEntries(PERMISSION_KEYS.map((key) => [key, PERMISSION_FLAGS[key].label])),
};
const inWords = ({ homeStateId, levelNumber }: AccountForm) => ({
  homeStateId: getStateNameById(homeStateId) || undefined,
  levelNumber: ACCESS_LEVELS.find(({ number }) => number === levelNumber)?.label,
});

export const EditUserScreen = forPeopleManagers(AccountEditor);

/** Changes somebody's account. Only what was changed is sent. */
function AccountEditor({ route, navigation }: ScreenProps<AdminRoutes, 'EditUser'>) {
  const loaded = useLoaded(account(route.params.userId));
  const states = useLoaded(usStates());
  const [tab, setTab] = useState('details');
  const user = states.data && loaded.data;
  const form = useForm(
    user && formOf(user),
    (changes, values) => adminUpdateUser(user!.id, updatesOf(changes, values, user!)),
    {
      readAgain: async () => formOf(await loadNow(account(route.params.userId))),
      labels: LABELS,
      inWords,
      draftKey: `account ${route.params.userId}`,
      failureTitle: 'Error',
      failureMessage: 'Unable to save changes.',
      question: {
        title: 'Discard Changes?',
        message: 'You have unsaved changes. Are you sure you want to leave?',
        stay: 'Stay',
      },
      success: () => ['Saved', 'User details updated successfully.'],
      then: navigation.goBack,
    },
  );
  const reading = [loaded, states].find(({ failed }) => failed) ?? loaded;
  // Marks the other tabs with unsaved changes: a restored draft may have changed fields there.
  const changedTabs = new Set(Object.keys(form.changes).map(tabOf));
  changedTabs.delete(tab);

  return (
    <Screen
      header={
        <>
          <ScreenHeader
            title={(user && nameOf(user)) || 'User'}
            subtitle="Editing"
            onClose={navigation.goBack}
          />
          <TabSelector tabs={TABS} activeTab={tab} onTabPress={setTab} alertTabs={changedTabs} />
        </>
      }
      footer={
        <Button
          label="Save Changes"
          disabled={!form.canSave && !form.isSaving}
          busy={form.isSaving}
          onPress={() => void form.save()}
        />
      }
    >
      {form.values && user ? (
        <FormFields isSaving={form.isSaving}>
          <Tab name={tab} user={user} form={form} values={form.values} />
        </FormFields>
      ) : (
        <NotLoaded {...reading} failedTitle="Failed to load user details." />
      )}
    </Screen>
  );
}

type TabProps = Parameters<typeof AccessTabContent>[0] & { name: string; user: AdminUserDetail };

function Tab({ name, ...tab }: TabProps) {
  if (name === 'details') return <DetailsTabContent {...tab} />;
  return name === 'training' ? <TrainingTabContent {...tab} /> : <AccessTabContent {...tab} />;
}
