import { NavigationContainer, useNavigation } from '@react-navigation/native';
import { createNativeStackNavigator } from '@react-navigation/native-stack';
import { act, fireEvent, screen, waitFor } from '@testing-library/react-native';
import { useState, type ComponentType } from 'react';
import { Button, Text } from 'react-native';

import { DateTimeRow } from '@/components/editors/DateTimeRow';
import { useEditedField } from '@/components/editors/useEditedField';
import { AlertHost } from '@/components/overlays/AlertHost';
import { phoneClock } from '@/services/serverClock';
import { renderInApp } from '@/testing/render';
import { press } from '@/testing/press';

import { editorRoutes, type EditorRoutes } from './routes';

type Params = EditorRoutes['DateTimeEditor'];

const Stack = createNativeStackNavigator<EditorRoutes & { Form: undefined }>();

async function openEditor(params: Partial<Params> & Pick<Params, 'initialValue'>) {
  function Form() {
    const navigation = useNavigation<{ navigate: (name: string, params: Params) => void }>();
    const [start, setStart] = useState('nothing');
    useEditedField('start_date', setStart);
    useEditedField('ciStart', setStart);
    const open = () =>
      navigation.navigate('DateTimeEditor', { title: 'Start Time', fieldKey: '_edited_ciStart', ...params });
    return (
      <>
        <Button title="Edit" onPress={open} />
        <Text>{`got ${start}`}</Text>
      </>
    );
  }
  await openForm(Form);
  fireEvent.press(screen.getByRole('button', { name: 'Edit' }));
  await screen.findByText('Start Time');
}

async function openForm(Form: ComponentType) {
  await renderInApp(
    <>
      <NavigationContainer>
        <Stack.Navigator screenOptions={{ headerShown: false }}>
          <Stack.Screen name="Form" component={Form} />
          <Stack.Screen name="DateTimeEditor" {...editorRoutes.DateTimeEditor} />
        </Stack.Navigator>
      </NavigationContainer>
      <AlertHost />
    </>,
  );
}

test("a time is shown and chosen on the event's own clocks", async () => {
  await openEditor({
    initialValue: '2026-01-06T03:07:42Z',
    timeZone: 'America/Los_Angeles',
    fieldKey: '_edited_start_date',
  });
  screen.getByText('Times shown in event timezone (PST).');
  screen.getByText('Mon, Jan 5, 2026');
  screen.getByText('1/5/2026, 19:07:00');

  press(/Date/);
  press('9 January 2026');
  press('Confirm');
  press(/Time/);
  press('Hour 14');
  press('Minute 30');
  press('Confirm');
  screen.getByText('1/9/2026, 14:30:00');
  press('Save');
  await screen.findByText('got 2026-01-09T22:30:00.000Z');
});

test.each([
  ['on the device', undefined, '2026-01-05T15:07:42Z', '2026-01-05T15:07:00.000Z'],
  ['in the second of two same hours', 'America/New_York', '2026-11-01T06:30:10Z', '2026-11-01T06:30:00.000Z'],
])('an untouched time %s stays the same, without its seconds', async (_, timeZone, initialValue, value) => {
  await openEditor({ initialValue, timeZone });
  press('Save');
  await screen.findByText(`got ${value}`);
});

test('the second of two same hours is picked in place of the first', async () => {
  await openEditor({ initialValue: '2026-11-01T05:40:00Z', timeZone: 'America/New_York' });
  screen.getByText('11/1/2026, 01:40:00 EDT');
  press(/Time/);
  press('Confirm');
  press('01:40 EST');
  screen.getByText('11/1/2026, 01:40:00 EST');
  press('Save');
  await screen.findByText('got 2026-11-01T06:40:00.000Z');
});

test('an end before its start is not taken', async () => {
  const minValue = '2026-01-05T15:10:30Z';
  await openEditor({ initialValue: '2026-01-05T14:10:00Z', minValue, timeZone: 'America/New_York' });
  press('Save');
  screen.getByText('Choose Jan 5, 10:10 EST or later.');
  press(/Time/);
  press('Hour 10');
  press('Minute 15');
  press('Confirm');
  press('Save');
  await screen.findByText('got 2026-01-05T15:15:00.000Z');
});

test('on a phone whose clock is slow, what has just been can be chosen', async () => {
  phoneClock.change({ minutesAhead: -180 });
  const onEdited = jest.fn<void, [string]>();
  const row = {
    label: 'Seen',
    title: 'Patient Seen',
    fieldKey: 'seenAt',
    value: null,
    openAt: null,
    zone: null,
  };
  await openForm(() => <DateTimeRow isPast {...row} onEdited={onEdited} />);
  press(/Seen/);
  await screen.findByText('Patient Seen');
  press('Save');
  await waitFor(() => expect(onEdited).toHaveBeenCalled());
  const behind = Date.now() + 180 * 60_000 - Date.parse(onEdited.mock.calls[0]![0]);
  expect(Math.floor(behind / 120_000)).toBe(0);
  act(() => phoneClock.change({ minutesAhead: 0 }));
});
