import { useState } from 'react';

import { addContractor, isContractorComplete, type NewContractor } from '@/api/accounts/contractors';
import { ROLE_OPTIONS, WITHOUT_ROLE } from '@/api/accounts/vocabulary';
import { usStates } from '@/api/usStates';
import { Button } from '@/components/basics/Button';
import { DropdownField } from '@/components/fields/DropdownField';
import { FormField } from '@/components/fields/FormField';
import { FormFields } from '@/components/forms/FormFields';
import { useSave } from '@/components/forms/useSave';
import { ListRow } from '@/components/lists/ListRow';
import { RowGroup } from '@/components/lists/RowGroup';
import { FormColumns } from '@/components/screen/Columns';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { useLoaded } from '@/contexts/data/useLoaded';
import { useAuth } from '@/contexts/session/AuthProvider';
import type { ScreenProps } from '@/lib/navigation/routes';
import { phoneProblem } from '@/lib/text/phoneNumber';

import type { AdminRoutes } from '../routes';
import { forPeopleManagers } from './access';

const NOBODY: NewContractor = { firstName: '', lastName: '', email: '', phone: '' };

export const AddContractorScreen = forPeopleManagers(ContractorForm);

/** Gives somebody new an account. They get a mail that tells how to begin. */
function ContractorForm({ navigation }: ScreenProps<AdminRoutes, 'AddContractor'>) {
  const division = useAuth().userProfile?.homeDivision;
  const states = useLoaded(usStates());
  const [person, setPerson] = useState(NOBODY);
  const { save, isSending } = useSave(() => addContractor(person), {
    entry: [person, setPerson],
    draftKey: 'new contractor',
    isNew: true,
    failureTitle: 'Could not add contractor',
    failureMessage: 'Please try again.',
    success: () => [
      'Contractor added',
      `${person.firstName.trim()} ${person.lastName.trim()} will get a welcome email to install the app and set a password.`,
    ],
    then: navigation.goBack,
  });
  const text = (name: keyof NewContractor) => ({
    value: person[name],
    onChangeText: (typed: string) => setPerson({ ...person, [name]: typed }),
  });

  return (
    <Screen
      header={<ScreenHeader title="Add Contractor" onBack={navigation.goBack} />}
      footer={
        <Button
          icon="person-add-outline"
          label="Add Contractor"
          busy={isSending}
          missing={
            (!isContractorComplete(person) && 'First name, last name and email are required.') ||
            phoneProblem(person.phone)
          }
          onPress={() => void save()}
        />
      }
    >
      <FormFields isSaving={isSending}>
        <FormColumns>
          <FormField
            label="First name"
            autoCapitalize="words"
            placeholder="First name"
            {...text('firstName')}
          />
          <FormField label="Last name" autoCapitalize="words" placeholder="Last name" {...text('lastName')} />
          <FormField
            label="Email"
            inputMode="email"
            autoCapitalize="none"
            autoCorrect={false}
            placeholder="name@example.com"
            helperText="They'll use this to log in and to receive the welcome email."
            {...text('email')}
          />
          <FormField label="Phone" inputMode="tel" placeholder="(optional)" {...text('phone')} />
          <DropdownField
            label="Primary role"
            optionalLabel
            placeholder="Select a role..."
            helperText={person.primaryRole ? undefined : WITHOUT_ROLE}
            options={ROLE_OPTIONS}
            value={person.primaryRole}
            onValueChange={(primaryRole) => setPerson({ ...person, primaryRole })}
          />
          <DropdownField
            label="State"
            optionalLabel
            placeholder="Select a state..."
            options={(states.data ?? [])
              .map(({ name, abbreviation }) => ({ label: name, value: abbreviation }))
              .sort((a, b) => a.label.localeCompare(b.label))}
            value={person.state}
            onValueChange={(state) => setPerson({ ...person, state })}
          />
        </FormColumns>
        <RowGroup note="New contractors are added to your division as Level 2.">
          <ListRow title="Division" value={division || '—'} />
          <ListRow title="Access" value="Level 2 - Contractor" />
        </RowGroup>
      </FormFields>
    </Screen>
  );
}
