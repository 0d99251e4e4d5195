import { useRef, useState } from 'react';
import type { TextInput } from 'react-native';

import { editedParam, navigateBackWithParams } from '@/components/editors/editorHandBack';
import { FormField } from '@/components/fields/FormField';
import { useFocusOnOpen } from '@/components/fields/useFocusOnOpen';
import { useLeaveGuard } from '@/components/forms/useLeaveGuard';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import type { ScreenProps } from '@/lib/navigation/routes';

import type { ChartRoutes } from '../routes';

import { guardianInfoResult } from './guardianInfoResult';

/** Whom a request for consent goes to. */
export function GuardianInfoScreen({ route, navigation }: ScreenProps<ChartRoutes, 'GuardianInfo'>) {
  const { guardianName = '', guardianPhone = '' } = route.params;
  const [name, setName] = useState(guardianName);
  const [phone, setPhone] = useState(guardianPhone);
  const nameField = useFocusOnOpen();
  const phoneField = useRef<TextInput>(null);
  const hasChanges = name !== guardianName || phone !== guardianPhone;
  const leave = useLeaveGuard(hasChanges);

  function finish() {
    if (!hasChanges) return;
    leave(() => {
      guardianInfoResult.set({ guardianName: name, guardianPhone: phone });
      navigateBackWithParams(navigation, {
        [editedParam('guardianName')]: name,
        [editedParam('guardianPhone')]: phone,
      });
    });
  }

  return (
    <Screen
      header={
        <ScreenHeader
          title="Guardian Information"
          onBack={() => navigation.goBack()}
          rightLabel="Done"
          rightDisabled={!hasChanges}
          onRightPress={finish}
        />
      }
    >
      <FormField
        ref={nameField}
        label="GUARDIAN NAME"
        placeholder="Full name"
        value={name}
        onChangeText={setName}
        autoCapitalize="words"
        autoCorrect={false}
        returnKeyType="next"
        submitBehavior="submit"
        onSubmitEditing={() => phoneField.current?.focus()}
        style={{ minHeight: 56 }}
      />
      <FormField
        ref={phoneField}
        label="PHONE NUMBER"
        placeholder="10-digit number"
        value={phone}
        onChangeText={setPhone}
        keyboardType="phone-pad"
        returnKeyType="done"
        onSubmitEditing={finish}
        style={{ minHeight: 56 }}
      />
    </Screen>
  );
}
