/*
 * Gets a name and a phone number for a new text, in one of two ways. A colleague's number is
 * looked up on the server, while a typed number is normalized on the spot. Both end in `onChoose`,
 * and both show an alert and stay on this step if there is no usable number.
 */
import { useState } from 'react';

import type { ChatUserSummary } from '@/api/chat/types';
import { phoneOfColleague } from '@/api/texting/contacts';
import { Text } from '@/components/basics/Text';
import { Button } from '@/components/basics/Button';
import { FormField } from '@/components/fields/FormField';
import { useSending } from '@/components/forms/useSending';
import { UserSearchPicker } from '@/components/people/UserSearchPicker';
import { normalizePhoneE164 } from '@/lib/text/phoneNumber';
import { showAlert } from '@/services/alert';

/**
 * For a typed number, `name` and `phone` are the same. The confirmation step relies on this to
 * tell that it has no real name to greet.
 */
export interface Recipient {
  name: string;
  phone: string;
}

/** Chooses whom to text: a colleague, or any number. */
export function RecipientStep({ onChoose }: { onChoose: (recipient: Recipient) => void }) {
  const [number, setNumber] = useState('');
  const { run } = useSending();

  // The lookup takes time, and the user may enter a number meanwhile. `onChoose` can therefore be
  // called late, and its owner has to cope with that.
  const chooseColleague = ({ id, displayName }: ChatUserSummary) =>
    void run(
      async () => {
        const phone = await phoneOfColleague(id);
        // The number goes on to `then`. The `false` below marks the case without one, which has
        // its own alert and isn't a failed lookup.
        if (phone) return phone;
        showAlert('No Phone Number', `${displayName} does not have a phone number on file.`);
        return false;
      },
      {
        failureTitle: 'Error',
        failureMessage: 'Failed to look up phone number. Please try again.',
        then: (phone) => onChoose({ name: displayName, phone }),
      },
    );

  function chooseNumber() {
    // "(646) 555-0177" becomes "+16465550177". An entry that can't be normalized gives nothing
    // usable and leads to the alert.
    const phone = normalizePhoneE164(number);
    if (phone) onChoose({ name: phone, phone });
    else showAlert('Invalid Number', 'Please enter a valid phone number.');
  }

  return (
    <>
      <Text size="title" weight="semiBold" heading={2}>
        Who do you want to text?
      </Text>
      <Text color="textSecondary">Search for a team member or enter a phone number</Text>
      <UserSearchPicker multiSelect={false} autoFocus selectedUsers={[]} onSelectUser={chooseColleague} />
      <FormField
        label="or enter a number"
        placeholder="(555) 123-4567"
        keyboardType="phone-pad"
        autoComplete="tel"
        returnKeyType="done"
        value={number}
        onChangeText={setNumber}
        onSubmitEditing={chooseNumber}
      />
      <Button
        kind="secondary"
        label="Use this number"
        disabled={number.trim() === ''}
        onPress={chooseNumber}
      />
    </>
  );
}
