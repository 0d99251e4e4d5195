import { NavigationContainer, useNavigation } from '@react-navigation/native';
import { createNativeStackNavigator } from '@react-navigation/native-stack';
import { act, fireEvent, screen, waitFor } from '@testing-library/react-native';
import { useState } from 'react';
import { Button, Text } from 'react-native';
import { Path } from 'react-native-svg';

import { consumePendingSignature, signatureResult } from '@/components/editors/signatureResult';
import { useEditedField } from '@/components/editors/useEditedField';
import { AlertHost } from '@/components/overlays/AlertHost';
import { SignatureDisplay } from '@/components/signature/SignatureDisplay';
import { authenticate, readDeviceSecurity } from '@/services/device/deviceAuth';
import { clearSavedSignature } from '@/services/device/savedSignature';
import { secureStore } from '@/services/device/secureStore';
import { writeAs } from '@/services/unsent/drafts';
import { renderInApp } from '@/testing/render';

import { editorRoutes, type EditorRoutes } from './routes';

jest.mock('@/services/device/deviceAuth');

const Stack = createNativeStackNavigator<EditorRoutes & { Form: undefined }>();
const SCREEN = { x: 0, y: 0, width: 400, height: 900 };
const PAD = { x: 60, y: 50, width: 800, height: 200 };

function Form() {
  const navigation = useNavigation<{
    navigate: (name: string, params: EditorRoutes['SignatureScreen']) => void;
  }>();
  const [signature, setSignature] = useState('none');
  useEditedField('witness', setSignature, signatureResult);
  const open = () => navigation.navigate('SignatureScreen', { title: 'Witness', fieldKey: 'witness' });
  return (
    <>
      <Button title="Sign" onPress={open} />
      <Text>{`signed ${signature}`}</Text>
    </>
  );
}

async function openPad() {
  fireEvent.press(screen.getByRole('button', { name: 'Sign' }));
  const pad = await screen.findByLabelText('Signature pad');
  fireEvent(screen.getByText('Witness'), 'layout', { nativeEvent: { layout: SCREEN } });
  fireEvent(pad, 'layout', { nativeEvent: { layout: PAD } });
}

/** Android numbers touches by the order in which they begin. */
let [finger, palm] = ['1', '2'];

/**
 * Draws through places on the pad, which lies on its side: its width runs down the screen. The palm comes to rest on the pad
 * after the finger, and stays. By the next stroke it rests there before the finger, and so has its number.
 */
function draw(...places: [x: number, y: number][]) {
  const pad = screen.getByLabelText('Signature pad');
  const touches = places.map(([x, y]) => ({
    identifier: finger,
    pageX: SCREEN.width - PAD.y - y,
    pageY: PAD.x + x,
  }));
  const resting = { identifier: palm, pageX: 200, pageY: 400 };
  fireEvent(pad, 'responderGrant', { nativeEvent: touches[0] });
  touches.forEach((touch, index) => {
    const both = [resting, touch];
    fireEvent(pad, index === 0 ? 'responderStart' : 'responderMove', {
      nativeEvent: { ...touch, touches: both },
    });
    if (index === 0) fireEvent(pad, 'responderStart', { nativeEvent: { ...resting, touches: both } });
  });
  [finger, palm] = [palm, finger];
}

async function press(name: string) {
  const button = await screen.findByRole('button', { name });
  await act(async () => fireEvent.press(button));
}

beforeEach(async () => {
  jest
    .mocked(readDeviceSecurity)
    .mockResolvedValue({ isAvailable: true, type: 'touchid', hasDeviceSecurity: true });
  jest.mocked(authenticate).mockResolvedValue(true);
  writeAs('maya');
  await clearSavedSignature();
  await renderInApp(
    <>
      <NavigationContainer>
        <Stack.Navigator screenOptions={{ headerShown: false }}>
          <Stack.Screen name="Form" component={Form} />
          <Stack.Screen name="SignatureScreen" {...editorRoutes.SignatureScreen} />
        </Stack.Navigator>
      </NavigationContainer>
      <AlertHost />
    </>,
  );
  await openPad();
});

test('hands the strokes back as they were drawn', async () => {
  await press('Accept Signature');
  screen.getByText('Please sign before saving.');
  await press('OK');

  draw([10, 20], [10.25, 20.75], [10, 26]);
  draw([40, 190], [40, 198], [40, 230], [60, 230], [60, 198], [60, 190]);
  await press('Accept Signature');
  await screen.findByText(
    /^signed M 10\.0 20\.0 (L \d+\.\d \d+\.\d )+L 10\.0 26\.0 M 40\.0 190\.0 .*L 40\.0 198\.0 M 60\.0 198\.0 .*L 60\.0 190\.0$/,
  );
  expect(consumePendingSignature()).toBeNull();
});

test('a signature is saved and used again by its owner only', async () => {
  await press('Use saved');
  await screen.findByText('No Saved Signature');
  expect(authenticate).not.toHaveBeenCalled();
  await press('OK');

  draw([10, 20], [30, 20]);
  jest.mocked(authenticate).mockResolvedValueOnce(false);
  await press('Save for later');
  await waitFor(() => expect(authenticate).toHaveBeenCalledTimes(1));
  await press('Save for later');
  await screen.findByText('Your signature was saved for later use.');
  await press('OK');

  await press('Clear');
  jest.mocked(authenticate).mockResolvedValueOnce(false);
  await press('Use saved');
  await screen.findByText('No Saved Signature');
  await press('OK');
  await press('Use saved');
  await screen.findByText(/^signed M 10\.0 20\.0 .*L 30\.0 20\.0$/);
});

test('nobody signs with the signature of somebody else who uses this phone', async () => {
  const ofNobody = 'sentrova_saved_provider_signature';
  await secureStore.set(ofNobody, 'M 1.0 2.0 L 3.0 4.0');
  await press('Use saved');
  await screen.findByText('No Saved Signature');
  await press('OK');
  expect(await secureStore.get(ofNobody)).toBeNull();

  draw([10, 20], [30, 20]);
  await press('Save for later');
  await press('OK');
  writeAs('owen');
  await press('Use saved');
  await screen.findByText('No Saved Signature');
  await press('OK');
  writeAs('maya');
  await press('Use saved');
  await screen.findByText(/^signed M 10\.0 20\.0/);
});

test('going back leaves the field as it was', async () => {
  draw([10, 20], [30, 20]);
  await press('Cancel');
  await waitFor(() => expect(screen.queryByText('Witness')).not.toBeOnTheScreen());
  screen.getByText('signed none');
  expect(consumePendingSignature()).toBeNull();
});

test.each([
  ['M 1.0 2.0 L 3.0 4.0 M 5.0 6.0 L 7.0 8.0', ['M 1.0 2.0 L 3.0 4.0', 'M 5.0 6.0 L 7.0 8.0']],
  ['["M 1 2 L 3 4","M 5 6 L 7 8"]', ['M 1 2 L 3 4', 'M 5 6 L 7 8']],
  ['["M 1 2', []],
  ['m 1 2 l 3 4', []],
])('%s is shown as %j', async (data, paths) => {
  screen.rerender(<SignatureDisplay data={data} />);
  expect(screen.UNSAFE_queryAllByType(Path).map(({ props }) => props.d)).toEqual(paths);
  expect(screen.queryByText('No signature')).toBeNull();
});
