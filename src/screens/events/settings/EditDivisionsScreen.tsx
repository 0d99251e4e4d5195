/*
 * Lets the user tick the divisions that may see an event and hands the list back to the screen
 * that asked. Nothing is stored here: the ticks live in local state until Save sends them as JSON
 * in the parameter named by the field key. Leaving by another way with changed ticks is a matter
 * for the leave guard.
 */
import { useState } from 'react';

import { DIVISIONS } from '@/api/divisions';
import { Text } from '@/components/basics/Text';
import { navigateBackWithParams } from '@/components/editors/editorHandBack';
import { useLeaveGuard } from '@/components/forms/useLeaveGuard';
import { OptionRow } from '@/components/lists/OptionRow';
import { RowGroup } from '@/components/lists/RowGroup';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import type { ScreenProps } from '@/lib/navigation/routes';
import { toggled } from '@/lib/toggled';

import type { EventRoutes } from '../routes';

/** Which divisions see an event. Those that the firm no longer has stay as they are. */
export function EditDivisionsScreen({ route, navigation }: ScreenProps<EventRoutes, 'EditDivisions'>) {
  const { currentSelection, fieldKey } = route.params;
  // Starts with the whole list it was given, including values that have no row below, so those are
  // part of what Save returns.
  const [selection, setSelection] = useState<readonly string[]>(currentSelection);
  // Both lists are copied before sorting, since sort() works in place and would reorder the state
  // and the route's parameter. Order does not count: unticking a division and ticking it again may
  // move it to the end, but that is no change.
  const isChanged = [...selection].sort().join() !== [...currentSelection].sort().join();
  // Save navigates through the function returned here, because going back with changed ticks would
  // otherwise meet the guard itself.
  const leave = useLeaveGuard(isChanged);
  return (
    <Screen
      header={
        <ScreenHeader
          title="Division Visibility"
          onBack={navigation.goBack}
          rightLabel="Save"
          onRightPress={() =>
            leave(() => navigateBackWithParams(navigation, { [fieldKey]: JSON.stringify(selection) }))
          }
        />
      }
    >
      <Text color="textSecondary">
        Empty = visible to all divisions. Select specific divisions to restrict.
      </Text>
      <RowGroup>
        {DIVISIONS.map(({ label, value }) => (
          <OptionRow
            key={value}
            label={label}
            isOneOfMany
            selected={selection.includes(value)}
            onPress={() => setSelection(toggled(selection, value))}
          />
        ))}
      </RowGroup>
    </Screen>
  );
}
