import type { AdminUserDetail } from '@/api/accounts/accounts';
import type { AccountForm } from '@/api/accounts/form';
import { getAllStates } from '@/api/usStates';
import { DropdownField } from '@/components/fields/DropdownField';
import { FormField } from '@/components/fields/FormField';
import type { Form } from '@/components/forms/useForm';
import { FormColumns } from '@/components/screen/Columns';

const GENDERS = ['Male', 'Female', 'Non-binary', 'Prefer not to say'].map((gender) => ({
  label: gender,
  value: gender,
}));

export interface AccountTabProps {
  user: AdminUserDetail;
  form: Form<AccountForm>;
  values: AccountForm;
}

/** Who somebody is and how to reach them. */
export function DetailsTabContent({ user, form, values }: AccountTabProps) {
  const states = getAllStates()
    .map(({ id, name }) => ({ label: name, value: id }))
    .sort((a, b) => a.label.localeCompare(b.label));
  return (
    <FormColumns>
      <FormField label="First Name" autoCapitalize="words" {...form.field('firstName')} />
      <FormField label="Last Name" autoCapitalize="words" {...form.field('lastName')} />
      <FormField
        label="E-mail"
        inputMode="email"
        autoCapitalize="none"
        autoCorrect={false}
        disabled={!user.supabaseAuthMigrated}
        helperText={emailHint(user)}
        {...form.field('email')}
      />
      <FormField label="Phone" inputMode="tel" {...form.field('phone')} />
      <FormField label="Home Address" autoCapitalize="words" {...form.field('homeAddress')} />
      <DropdownField
        label="Home State"
        placeholder="Select a state..."
        options={states}
        value={values.homeStateId}
        onValueChange={(state) => form.set('homeStateId', state)}
      />
      <DropdownField
        label="Gender"
        placeholder="Select gender..."
        options={GENDERS}
        value={values.gender}
        onValueChange={(gender) => form.set('gender', gender)}
      />
    </FormColumns>
  );
}

function emailHint({ supabaseAuthMigrated, signInFollows, signInEmail, email }: AdminUserDetail): string {
  if (!supabaseAuthMigrated)
    return 'This account still logs in through the legacy system, where email doubles as the password-reset key — it can only be changed there.';
  if (signInFollows && email !== signInEmail)
    return `They still sign in with ${signInEmail}. To change that, correct the address here or, if it is right, choose “Send Password Reset” in their details.`;
  return signInFollows
    ? `Until their first check-in, this is also their sign-in. If you correct it, ${signInEmail} stops working. Then choose “Send Password Reset” in their details so they can sign in.`
    : `Updates the profile/contact email. They still sign in with ${signInEmail}.`;
}
