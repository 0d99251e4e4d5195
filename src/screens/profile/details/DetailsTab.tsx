import { resolveStateDisplay, usStates } from '@/api/usStates';
import { updateUserProfile, type UserProfile } from '@/api/userProfile';
import { Badge } from '@/components/basics/Badge';
import { Column, Row } from '@/components/basics/Box';
import { Button } from '@/components/basics/Button';
import { IconText } from '@/components/basics/IconText';
import { Text } from '@/components/basics/Text';
import { TextRoom } from '@/components/basics/TextRoom';
import { DropdownField } from '@/components/fields/DropdownField';
import { FormField } from '@/components/fields/FormField';
import { FormFields } from '@/components/forms/FormFields';
import { useForm, type Form } from '@/components/forms/useForm';
import { Columns } from '@/components/screen/Columns';
import { SectionCard } from '@/components/screen/SectionCard';
import { useLoaded } from '@/contexts/data/useLoaded';
import { useAuth } from '@/contexts/session/AuthProvider';
import { formatErrorForUser } from '@/lib/text/errorText';
import { formatPhoneNumber } from '@/lib/text/phoneNumber';
import { showAlert } from '@/services/alert';
import { HAS_LEGACY_SERVICE, TEXTING_NUMBER } from '@/services/config';

import {
  detailsOf,
  GENDERS,
  NAVIGATION_MODES,
  PRONOUNS,
  TRAVEL_MODES,
  updatesOf,
  type Details,
} from './details';
import { GoogleAccountCard } from './GoogleAccountCard';

/** Where somebody lives, how they are reached, and how they get to events. */
export function DetailsTab({ profile }: { profile: UserProfile }) {
  const { refreshProfile } = useAuth();
  const form = useForm(
    detailsOf(profile),
    async (changes) => {
      const updates = updatesOf(changes);
      if (!updates) {
        showAlert('Invalid Phone Number', 'Please enter a valid 10-digit US phone number.');
        return false;
      }
      await updateUserProfile(updates);
      void refreshProfile();
    },
    {
      draftKey: `profile of ${profile.id}`,
      explain: (error) => ({
        title: 'Error',
        message: formatErrorForUser((error as Error).cause, 'Failed to save changes. Please try again.'),
      }),
      success: () => ['Saved', 'Your profile has been updated.'],
    },
  );
  // The form changes with each letter. A card that gets only the values that it shows isn't drawn again each time.
  const { set, isSaving } = form;
  const { homeAddress, phone, smsEnabled, gender, pronouns, navigationMode, travelMode } = form.values!;
  return (
    <FormFields isSaving={isSaving}>
      <SectionCard title="Location">
        <FormField
          label="Home Address"
          placeholder="Enter your home address"
          autoComplete="street-address"
          textContentType="fullStreetAddress"
          readOnly={isSaving}
          value={homeAddress}
          onChangeText={(text) => set('homeAddress', text)}
        />
        <Regions profile={profile} />
      </SectionCard>
      <IdentityCard {...{ phone, smsEnabled, gender, pronouns, set, isSaving }} />
      <SectionCard title="Navigation">
        <DropdownField
          label="Navigation Mode"
          placeholder="Select Mode"
          helperText="Default app used when launching navigation to an event site."
          options={NAVIGATION_MODES}
          value={navigationMode}
          onValueChange={(mode) => set('navigationMode', mode)}
        />
        <DropdownField
          label="Travel Mode"
          placeholder="Select Mode"
          helperText="Your preferred travel method for calculating ETA when you mark 'On My Way'."
          options={TRAVEL_MODES}
          value={travelMode}
          onValueChange={(mode) => set('travelMode', mode)}
        />
      </SectionCard>
      {HAS_LEGACY_SERVICE && <GoogleAccountCard profile={profile} />}
      <Button
        label="Save Changes"
        disabled={!form.hasChanges}
        busy={isSaving}
        onPress={() => void form.save()}
      />
    </FormFields>
  );
}

/** The states in which the user may work. Only the office can change them. */
function Regions({ profile }: { profile: UserProfile }) {
  // `resolveStateDisplay` knows the states' names only after they are loaded.
  const states = useLoaded(usStates()).data ?? [];
  const home = states.length > 0 ? resolveStateDisplay(profile.homeState) : profile.homeStateName;
  return (
    <>
      <DropdownField
        disabled
        label="Home State"
        placeholder="Select state..."
        helperText="To update your home state, please reach out to a supervisor."
        options={home ? [{ label: home, value: home }] : []}
        value={home}
        onValueChange={() => {}}
      />
      <Column gap="sm">
        <Text size="label" weight="semiBold">
          Authorized Regions
        </Text>
        {profile.authorizedRegions.length > 0 ? (
          <Row wrap gap="sm">
            {profile.authorizedRegions.map((region) => (
              <Badge key={region} icon="checkmark" tone="success" label={resolveStateDisplay(region)} />
            ))}
          </Row>
        ) : (
          <IconText icon="location-outline" color="textSecondary">
            No authorized regions yet
          </IconText>
        )}
        <Text size="caption" color="textQuiet">
          Authorized regions determine where you can accept shifts. These are managed by your supervisor.
        </Text>
      </Column>
    </>
  );
}

interface IdentityCardProps
  extends
    Pick<Details, 'phone' | 'smsEnabled' | 'gender' | 'pronouns'>,
    Pick<Form<Details>, 'set' | 'isSaving'> {}

function IdentityCard({ phone, smsEnabled: isOn, gender, pronouns, set, isSaving }: IdentityCardProps) {
  return (
    <SectionCard title="Contact & Identity">
      <Column gap="sm">
        {/* The button moves below the phone number if the whole number doesn't fit beside it. */}
        <Row wrap gap="sm" align="end">
          <TextRoom least={140}>
            <FormField
              label="Phone"
              placeholder="(555) 555-0123"
              keyboardType="phone-pad"
              autoComplete="tel"
              textContentType="telephoneNumber"
              readOnly={isSaving}
              value={phone}
              onChangeText={(text) => set('phone', text)}
            />
          </TextRoom>
          <Column>
            <SmsToggle isOn={isOn} onToggle={() => set('smsEnabled', !isOn)} />
          </Column>
        </Row>
        <Text size="caption" color="textQuiet">
          {isOn
            ? 'SMS alerts are enabled. You will receive shift reminders and urgent updates by text.'
            : 'Enable SMS alerts to receive shift reminders and urgent updates by text.'}
        </Text>
        <Text size="caption" color="textQuiet">
          {`Messages from ${formatPhoneNumber(TEXTING_NUMBER)}.`}
        </Text>
        <Text size="caption" color="textQuiet">
          Opt out anytime by toggling above or replying STOP. Standard rates may apply.
        </Text>
        <Text size="caption" color="textQuiet">
          If you replied STOP, text START to get texts again.
        </Text>
      </Column>
      <Columns most={2} least={145}>
        <DropdownField
          optionalLabel
          label="Gender"
          placeholder="Select..."
          options={GENDERS}
          value={gender}
          onValueChange={(value) => set('gender', value)}
        />
        <DropdownField
          optionalLabel
          label="Pronouns"
          placeholder="Select..."
          options={PRONOUNS}
          value={pronouns}
          onValueChange={(value) => set('pronouns', value)}
        />
      </Columns>
    </SectionCard>
  );
}

function SmsToggle({ isOn, onToggle }: { isOn: boolean; onToggle: () => void }) {
  return isOn ? (
    <Button isSmall kind="destructive" icon="notifications" label="Disable SMS" onPress={onToggle} />
  ) : (
    <Button isSmall icon="notifications-outline" label="Enable SMS" onPress={onToggle} />
  );
}
