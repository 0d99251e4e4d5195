/*
 * Films with `takeMedia` and `FilmCameraHost` on a pretended Android phone. `takeMedia` opens the
 * camera and stays pending until the film ends or the user leaves, so the tests keep its promise,
 * act on the screen and await it last. The mocked camera, microphone and navigation share
 * variables through which a test grants sound, stops the film or navigates.
 */
import { act, fireEvent, screen, waitFor } from '@testing-library/react-native';
import type { CameraViewProps } from 'expo-camera';
import { useEffect, useImperativeHandle, type Ref } from 'react';
import { Dimensions, Modal, Platform, View } from 'react-native';

import { takeMedia } from '@/services/pictures/pickMedia';
import { press } from '@/testing/press';
import { renderInApp } from '@/testing/render';

import { FilmCameraHost } from './FilmCameraHost';

const mockMayRecord = jest.fn(async () => true);
const mockRecord = jest.fn();
const mockOpenAnew = jest.fn();
let mockStop = () => {};
let mockNavigate = () => {};
// Jest moves these mocks above the imports, so the variables are read inside functions, when they
// have their values. Their names must begin with `mock` to be allowed there.
jest.mock('@/services/device/microphone', () => ({ mayRecord: () => mockMayRecord() }));
jest.mock('@/services/navigation', () => ({
  navigationRef: { addListener: (_: 'state', tell: () => void) => ((mockNavigate = tell), () => {}) },
}));
jest.mock('expo-image-picker', () => ({
  requestCameraPermissionsAsync: async () => ({ granted: true }),
  UIImagePickerControllerQualityType: {},
}));
// `MockCamera` can be named directly because function declarations are hoisted.
jest.mock('expo-camera', () => ({ CameraView: MockCamera }));

/**
 * Behaves like a camera on Android: it refuses to record sound without the microphone, and returns the film once it is
 * stopped.
 */
function MockCamera({ ref, ...props }: CameraViewProps & { ref: Ref<object> }) {
  useImperativeHandle(ref, () => ({
    async recordAsync(limits: object) {
      // Joins the limits of the call with the props of the view, so that a test finds duration,
      // size and bit rate in one object.
      mockRecord({ ...limits, ...props });
      if (!props.mute && !(await mockMayRecord())) throw new Error('Missing RECORD_AUDIO');
      // The film stays unfinished until `stopRecording` resolves this promise.
      await new Promise<void>((resolve) => (mockStop = resolve));
      return { uri: 'file:film.mp4' };
    },
    stopRecording: () => mockStop(),
    resumePreview: mockOpenAnew,
  }));
  // eslint-disable-next-line react-hooks/exhaustive-deps -- a camera is ready once
  useEffect(() => props.onCameraReady?.(), []);
  return null;
}

beforeAll(() => void jest.replaceProperty(Platform, 'OS', 'android'));

const FILM = expect.objectContaining({ uri: 'file:film.mp4', mimeType: 'video/mp4' });
const goBack = () => fireEvent(screen.UNSAFE_getByType(Modal), 'requestClose');

const drawApp = () =>
  renderInApp(
    <View>
      <FilmCameraHost />
    </View>,
  );

// The button, the system's back button and a navigation all end a running film, and each time the
// film is kept.
test.each([
  [true, () => press('Stop')],
  [false, goBack],
  [true, () => act(() => mockNavigate())],
])('a film of a minute fits into a message, with a microphone (%s) or without', async (hasSound, stop) => {
  mockMayRecord.mockResolvedValue(hasSound);
  await drawApp();
  const taken = takeMedia({ kinds: ['videos'] });
  await waitFor(() => expect(screen.getByRole('button', { name: 'Record' })).toBeEnabled());
  press('Record');
  await screen.findByText('0 of 60 seconds');
  const { videoBitrate, maxDuration, maxFileSize } = mockRecord.mock.lastCall[0];
  // Bits per second divided by 8 and multiplied by the seconds give the bytes of a full film. They
  // must stay below the size limit, or the camera would stop before the minute is over.
  expect((videoBitrate / 8) * maxDuration).toBeLessThan(maxFileSize);
  expect(maxFileSize).toBeLessThanOrEqual(50 * 1024 * 1024);
  // The second of two quick taps gets no camera of its own.
  expect(await takeMedia({ kinds: ['videos'] })).toEqual([]);
  stop();
  expect(await taken).toEqual([FILM]);
});

test('who leaves the camera has taken nothing', async () => {
  await drawApp();
  const taken = takeMedia({ kinds: ['videos'] });
  await screen.findByRole('button', { name: 'Record' });
  // Nothing is being recorded yet, so going back gives an empty list and not a film.
  goBack();
  expect(await taken).toEqual([]);
});

test('a film never lies on its side, and a turned phone ends none', async () => {
  const turn = (width: number, height: number) =>
    act(() => Dimensions.set({ window: { width, height, scale: 2, fontScale: 1 } }));
  turn(390, 844);
  await drawApp();
  const taken = takeMedia({ kinds: ['videos'] });
  await waitFor(() => expect(screen.getByRole('button', { name: 'Record' })).toBeEnabled());
  // A turn before recording resumes the preview once. The turn back happens during the recording
  // and must leave the camera alone, so the count stays at 1.
  turn(844, 390);
  expect(mockOpenAnew).toHaveBeenCalledTimes(1);
  press('Record');
  await screen.findByText('0 of 60 seconds');
  turn(390, 844);
  expect(mockOpenAnew).toHaveBeenCalledTimes(1);
  press('Stop');
  expect(await taken).toEqual([FILM]);
});
