/*
 * Checks that both ways of adding a screenshot open the picker with free cropping. The picker
 * library is mocked to grant access and return no picture, so the form stays empty and both
 * buttons remain for the loop to press in turn.
 */
import { waitFor } from '@testing-library/react-native';
import { launchCameraAsync, launchImageLibraryAsync } from 'expo-image-picker';

import { INITIAL_FORM } from '@/api/support/reports';
import { pressOnceThere as press } from '@/testing/press';
import { renderInApp } from '@/testing/render';

import { StepScreenshot } from './StepScreenshot';

// Jest lifts this call above the imports, so the step loads the mocked picker.
jest.mock('expo-image-picker', () => {
  const allow = async () => ({ granted: true });
  return {
    requestMediaLibraryPermissionsAsync: allow,
    requestCameraPermissionsAsync: allow,
    launchImageLibraryAsync: jest.fn(async () => ({ assets: null })),
    launchCameraAsync: jest.fn(async () => ({ assets: null })),
    UIImagePickerControllerQualityType: {},
  };
});

test('a patient can be cut off a screenshot, wherever they stand on it', async () => {
  await renderInApp(<StepScreenshot form={INITIAL_FORM} onChange={() => {}} draftKey="report" />);
  for (const [button, launch] of [
    ['Choose from library', launchImageLibraryAsync],
    ['Take a photo', launchCameraAsync],
  ] as const) {
    await press(button);
    await waitFor(() => expect(launch).toHaveBeenCalled());
    // With an aspect ratio, Android would let the user crop the picture only to that shape.
    const { allowsEditing, aspect } = jest.mocked(launch).mock.lastCall![0]!;
    // Reading the options of the latest call is enough, as each button has its own launch
    // function.
    expect({ allowsEditing, aspect }).toEqual({ allowsEditing: true, aspect: undefined });
  }
});
