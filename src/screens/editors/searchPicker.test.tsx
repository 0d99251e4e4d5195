/** @jest-environment ./src/testing/withBackend.ts */
import { NavigationContainer, useNavigation } from '@react-navigation/native';
import { createNativeStackNavigator } from '@react-navigation/native-stack';
import { act, fireEvent, screen, waitFor } from '@testing-library/react-native';
import { useState } from 'react';
import { Button, Text } from 'react-native';

import { initializeStatesCache } from '@/api/usStates';
import {
  consumePendingSearchResult,
  searchResult,
  setPendingCreatedVenue,
} from '@/components/editors/searchResult';
import { useEditedField } from '@/components/editors/useEditedField';
import { AlertHost } from '@/components/overlays/AlertHost';
import { queries } from '@/services/data/reads';
import { backend, signIn } from '@/testing/backend';
import { renderInApp } from '@/testing/render';

import { editorRoutes, type EditorRoutes } from './routes';

jest.mock('@/contexts/session/AuthProvider', () => ({
  useAuth: () => ({ userProfile: { scheduling: true } }),
}));

type Search = EditorRoutes['SearchPicker'];

const service = backend.serviceClient();
const Stack = createNativeStackNavigator<EditorRoutes & { Form: undefined; VenueEdit: undefined }>();
const KESTREL_TOWER = '1710000000000x000000000000000005';

async function openPicker(search: Partial<Search> & Pick<Search, 'searchType'>) {
  function Form() {
    const navigation = useNavigation<{ navigate: (name: string, search: Search) => void }>();
    const [picked, setPicked] = useState<unknown>(null);
    useEditedField('field', (answer) => setPicked(JSON.parse(answer)), searchResult);
    return (
      <>
        <Button
          title="Pick"
          onPress={() =>
            navigation.navigate('SearchPicker', { title: 'Pick one', fieldKey: 'field', ...search })
          }
        />
        <Text testID="picked">{JSON.stringify(picked)}</Text>
      </>
    );
  }
  function VenueEditor() {
    const { goBack } = useNavigation();
    const item = { id: 'new', name: 'NY / New Hall', timeZone: null };
    const save = () => {
      setPendingCreatedVenue('field', item);
      goBack();
    };
    return <Button title="Save venue" onPress={save} />;
  }
  await renderInApp(
    <>
      <NavigationContainer>
        <Stack.Navigator screenOptions={{ headerShown: false }}>
          <Stack.Screen name="Form" component={Form} />
          <Stack.Screen name="SearchPicker" {...editorRoutes.SearchPicker} />
          <Stack.Screen name="VenueEdit" component={VenueEditor} />
        </Stack.Navigator>
      </NavigationContainer>
      <AlertHost />
    </>,
  );
  fireEvent.press(screen.getByRole('button', { name: 'Pick' }));
  await screen.findByText('Pick one');
}

const type = (text: string) => fireEvent.changeText(screen.getByPlaceholderText(/^Search /), text);
const press = async (text: string) => fireEvent.press(await screen.findByText(text));

async function picked(): Promise<unknown> {
  await waitFor(() => expect(screen.queryByText('Pick one')).not.toBeOnTheScreen());
  expect(consumePendingSearchResult()).toBeNull();
  return JSON.parse(screen.getByTestId('picked').props.children);
}

beforeEach(() => queries.clear());
beforeAll(async () => {
  jest.spyOn(console, 'log').mockImplementation();
  await signIn('sofia@sentrova.test');
  await initializeStatesCache();
});
afterEach(() => backend.liftFaults());

test('a venue is found by what one knows of it, and handed back', async () => {
  await openPicker({ searchType: 'venue' });
  type('t');
  screen.getByText('Type at least 2 characters to search');
  type('tidewater');
  expect(screen.queryByText('No results found')).toBeNull();
  await press('NY / Tidewater Hall');
  expect(await picked()).toEqual({
    id: '1710000000000x000000000000000001',
    name: 'NY / Tidewater Hall',
    subtitle: '41 Ropewalk Street, Brooklyn, NY 11201',
    timeZone: 'America/New_York',
  });
});

test('a venue made from the picker is picked at once', async () => {
  await openPicker({ searchType: 'venue' });
  await press('Add New Venue');
  await press('Save venue');
  expect(await picked()).toEqual({ id: 'new', name: 'NY / New Hall', timeZone: null });
});

test('events that have ended are only offered when asked for', async () => {
  await openPicker({ searchType: 'event' });
  type('orchard');
  await screen.findByText('No results found');
  screen.unmount();
  await openPicker({ searchType: 'event', includePastEvents: true });
  type('orchard');
  await press('Orchard Cup');
  expect(await picked()).toMatchObject({ subtitle: expect.stringMatching(/^[A-Z][a-z]{2} \d{1,2}, \d{4}$/) });
});

test('a search that nobody could answer says so, and is done again', async () => {
  await backend.fault({ kind: 'refuse', path: '/rest/v1/events', times: null });
  await openPicker({ searchType: 'event', includePastEvents: true });
  type('orchard');
  await screen.findByText("Can't reach the server");
  await backend.liftFaults();
  await press('Try again');
  await press('Orchard Cup');
  await picked();
});

test('a project goes by its state and number', async () => {
  await openPicker({ searchType: 'project' });
  type('1042');
  await press('NJ-1042');
  expect(await picked()).toMatchObject({ subtitle: 'Harbor Half Marathon · Tideline Running Club' });
});

test('colleagues of the same name are told apart by their e-mail addresses', async () => {
  const callMarcus = (full_name: string) =>
    service.from('users').update({ full_name }).eq('email', 'marcus@sentrova.test').throwOnError();
  await callMarcus('Owen Reid');
  await openPicker({ searchType: 'staff' });
  type('reid');
  await screen.findByText('Paramedic · owen@sentrova.test');
  screen.getByText('Paramedic · marcus@sentrova.test');
  type('maya');
  await screen.findByText('Maya Torres');
  expect(screen.queryByText(/@/)).toBeNull();
  await callMarcus('Marcus Hale');
});

test('an older answer never replaces a newer one', async () => {
  await openPicker({ searchType: 'staff' });
  await backend.fault({ kind: 'slow', path: 'chat_users', delayMs: 1500 });
  type('maya');
  await act(() => new Promise((resolve) => setTimeout(resolve, 500)));
  type('owen');
  await screen.findByText('Owen Reid');
  await act(() => new Promise((resolve) => setTimeout(resolve, 1500)));
  screen.getByText('Owen Reid');
  expect(screen.queryByText('Maya Torres')).toBeNull();
});

test('a restricted venue shows its own people first, and asks about others', async () => {
  const search = { searchType: 'staff', venueBubbleId: KESTREL_TOWER } as const;
  await openPicker(search);
  await screen.findByText('Venue Authorized (3)');
  type('ma');
  await screen.findByText('Not on Authorized List (3)');
  screen.getByText('Venue Authorized (1)');

  await press('Marcus Hale');
  screen.getByText('Restricted venue — NY / Kestrel Tower Studios');
  await press('Cancel');
  await press('Marcus Hale');
  await press('Assign & add to list');
  expect(await picked()).toMatchObject({ name: 'Marcus Hale', role: 'Paramedic', isAuthorized: false });
  screen.unmount();

  await openPicker(search);
  await screen.findByText('Venue Authorized (4)');
  await press('Maya Torres');
  expect(await picked()).toMatchObject({ name: 'Maya Torres', isAuthorized: true });
});

test.each(['/rest/v1/venues', 'venue_authorized_users'])(
  'nobody is offered for a venue whose list can’t be read (%s)',
  async (path) => {
    await backend.fault({ kind: 'refuse', path, times: null });
    await openPicker({ searchType: 'staff', venueBubbleId: KESTREL_TOWER });
    type('maya');
    await screen.findByText("Can't reach the server");
    expect(screen.queryByText('Maya Torres')).toBeNull();
    await backend.liftFaults();
    await press('Try again');
    await screen.findByText('Venue Authorized (1)');
    expect(screen.queryByText('Not on authorized list')).toBeNull();
  },
);

test('several states are handed back in the order of choosing, by their abbreviations', async () => {
  await openPicker({
    searchType: 'state',
    multiSelect: true,
    selectedIds: ['1600000000000x000000000000000031', 'TX'],
  });
  type(' JERSEY');
  expect(screen.getAllByRole('checkbox')).toHaveLength(1);
  type('ny');
  await press('New York');
  type('tx');
  await press('Texas');
  await press('Done (2)');
  expect(await picked()).toEqual(['NJ', 'NY']);
});
