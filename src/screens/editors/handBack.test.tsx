import { createBottomTabNavigator } from '@react-navigation/bottom-tabs';
import { NavigationContainer, StackActions, useNavigation, useRoute } from '@react-navigation/native';
import { createNativeStackNavigator } from '@react-navigation/native-stack';
import { act, fireEvent, screen, waitFor } from '@testing-library/react-native';
import { useState } from 'react';
import { Button, Text } from 'react-native';

import { consumePendingTextResult, handBack, textResult } from '@/components/editors/editorHandBack';
import { useEditedField } from '@/components/editors/useEditedField';
import type { ScreenProps } from '@/lib/navigation/routes';
import { renderInApp } from '@/testing/render';
import { showAlert } from '@/services/alert';

import { editorRoutes, type EditorRoutes } from './routes';

jest.mock('@/services/alert', () => ({ showAlert: jest.fn() }));

type RootRoutes = EditorRoutes & { Main: undefined; Form: { eventId: string }; Picker: undefined };

const Root = createNativeStackNavigator<RootRoutes>();
const Tabs = createBottomTabNavigator();
const ShiftsStack = createNativeStackNavigator();

/** Shows every value that it was handed back, in order. */
function Field({ fieldKey }: { fieldKey: string }) {
  const navigation = useNavigation<{
    navigate: (name: string, params: EditorRoutes['TextEditor']) => void;
  }>();
  const [values, setValues] = useState<string[]>([]);
  useEditedField(fieldKey, (value) => setValues((before) => [...before, value]));
  const open = () =>
    navigation.navigate('TextEditor', {
      title: `Edit ${fieldKey}`,
      fieldKey,
      initialValue: values.at(-1) ?? '',
    });
  return (
    <>
      <Button title={fieldKey} onPress={open} />
      <Text>{`${fieldKey}: ${values.join(', ') || 'empty'}`}</Text>
    </>
  );
}

function PickedType() {
  const navigation = useNavigation<{ navigate: (name: string) => void }>();
  const [type, setType] = useState('none');
  useEditedField('type', setType);
  return (
    <>
      <Button title="pick type" onPress={() => navigation.navigate('Picker')} />
      <Text>{`type: ${type}`}</Text>
    </>
  );
}

function Form() {
  return (
    <>
      <Field fieldKey="name" />
      <Field fieldKey="notes" />
      <PickedType />
      <Text>{`parameters ${JSON.stringify(useRoute().params ?? {})}`}</Text>
    </>
  );
}

/** Offers typing a value, and hands it on as its own choice. */
function Picker() {
  const navigation = useNavigation<ScreenProps<RootRoutes, 'Picker'>['navigation']>();
  useEditedField('type', (value) => handBack(navigation, textResult, { fieldKey: 'type', value }));
  const editor = { title: 'Edit type', fieldKey: 'type', initialValue: '' };
  return <Button title="type" onPress={() => navigation.dispatch(StackActions.push('TextEditor', editor))} />;
}

function ShiftList() {
  const navigation = useNavigation<{ navigate: (name: string) => void }>();
  return (
    <>
      <Field fieldKey="filter" />
      <Button title="Add shift" onPress={() => navigation.navigate('ShiftForm')} />
    </>
  );
}

function Main() {
  return (
    <>
      <Field fieldKey="overlay" />
      <Tabs.Navigator screenOptions={{ headerShown: false }}>
        <Tabs.Screen name="Dashboard">{() => null}</Tabs.Screen>
        <Tabs.Screen name="Shifts">
          {() => (
            <ShiftsStack.Navigator screenOptions={{ headerShown: false }}>
              <ShiftsStack.Screen name="ShiftList" component={ShiftList} />
              <ShiftsStack.Screen name="ShiftForm" component={Form} />
            </ShiftsStack.Navigator>
          )}
        </Tabs.Screen>
      </Tabs.Navigator>
    </>
  );
}

async function openApp(start: 'Main' | 'Form') {
  await renderInApp(
    <NavigationContainer>
      <Root.Navigator initialRouteName={start} screenOptions={{ headerShown: false }}>
        <Root.Screen name="Main" component={Main} />
        <Root.Screen name="Form" component={Form} initialParams={{ eventId: 'e1' }} />
        <Root.Screen name="Picker" component={Picker} />
        <Root.Screen name="TextEditor" {...editorRoutes.TextEditor} />
      </Root.Navigator>
    </NavigationContainer>,
  );
  await screen.findByText(start === 'Main' ? 'overlay: empty' : 'name: empty');
}

async function type(fieldKey: string, text: string) {
  fireEvent.press(screen.getByRole('button', { name: fieldKey }));
  fireEvent.changeText(await screen.findByLabelText(`Edit ${fieldKey}`), text);
}

async function save(fieldKey: string, text: string) {
  await type(fieldKey, text);
  fireEvent.press(screen.getByRole('button', { name: 'Save' }));
  await waitFor(() => expect(screen.queryByLabelText(`Edit ${fieldKey}`)).not.toBeOnTheScreen());
}

test('each save reaches a plain screen once, and leaves nothing behind', async () => {
  await openApp('Form');
  await save('name', 'Main stage');
  await save('notes', 'Gate 4');
  await save('notes', '');
  await save('notes', 'Gate 4');
  screen.getByText('name: Main stage');
  screen.getByText('notes: Gate 4, , Gate 4');
  screen.getByText('parameters {"eventId":"e1"}');
  expect(consumePendingTextResult()).toBeNull();
});

test("a save reaches every screen of a tab's stack, and what lies above the tabs", async () => {
  await openApp('Main');
  fireEvent.press(screen.getByText('Shifts'));
  await save('filter', 'Nights');
  screen.getByText('filter: Nights');

  fireEvent.press(screen.getByText('Add shift'));
  await save('notes', 'Gate 4');
  await save('overlay', 'On our way');
  screen.getByText('notes: Gate 4');
  screen.getByText('name: empty');
  screen.getByText('overlay: On our way');
  // The screen that shows gets the value as a parameter.
  screen.getByText('parameters {"_edited_overlay":"On our way"}');
});

test('a picker passes on what was typed in the editor that it opened', async () => {
  await openApp('Form');
  fireEvent.press(screen.getByRole('button', { name: 'pick type' }));
  await save('type', 'Night watch');
  await screen.findByText('type: Night watch');
  expect(screen.queryByRole('button', { name: 'type' })).toBeNull();
});

test('going back hands nothing back, after asking', async () => {
  const alert = jest.mocked(showAlert);
  await openApp('Form');
  await type('notes', 'Gate 4');
  fireEvent.press(screen.getByRole('button', { name: 'Back' }));
  screen.getByLabelText('Edit notes');
  act(() => alert.mock.lastCall![2]!.find(({ text }) => text === 'Discard')!.onPress!());
  await waitFor(() => expect(screen.queryByLabelText('Edit notes')).not.toBeOnTheScreen());
  screen.getByText('notes: empty');
  expect(consumePendingTextResult()).toBeNull();
});

test('Save waits for a change, and the field holds no more than it may', async () => {
  await renderInApp(
    <NavigationContainer>
      <Root.Navigator>
        <Root.Screen
          name="TextEditor"
          {...editorRoutes.TextEditor}
          initialParams={{ title: 'Age', fieldKey: 'age', initialValue: '41', maxLength: 3 }}
        />
      </Root.Navigator>
    </NavigationContainer>,
  );
  const field = await screen.findByLabelText('Age');
  const isSaveOn = () => !screen.getByRole('button', { name: 'Save' }).props.accessibilityState.disabled;
  expect(field.props.maxLength).toBe(3);
  screen.getByText('2/3');

  const changes = ['410', '41', ''].map((text) => {
    fireEvent.changeText(field, text);
    return isSaveOn();
  });
  expect(changes).toEqual([true, false, true]);
});
