/** @jest-environment ./src/testing/withBackend.ts */
import { fireEvent, screen, waitFor } from '@testing-library/react-native';

import { navigationRef } from '@/services/navigation';
import { openScreen } from '@/testing/openScreen';
import { press } from '@/testing/press';

import { pickedInterventions } from './interventionResult';

test('"Done" adds what was typed and isn’t listed before it closes the list, but no search', async () => {
  await openScreen('maya@sentrova.test', 'InterventionPicker', { currentSelections: [] });
  await screen.findByRole('checkbox', { name: 'Ice Pack' });
  const type = (text: string) =>
    fireEvent.changeText(screen.getByPlaceholderText('Add custom intervention...'), text);
  type('tick removal');
  press('Done');
  await screen.findByRole('checkbox', { name: 'Tick Removal', checked: true });
  type('ice');
  press('Done');
  await waitFor(() => expect(navigationRef.getCurrentRoute()?.name).toBe('Blank'));
  expect(pickedInterventions.consume()).toEqual(['Tick Removal']);
});
