import { ImageManipulator } from 'expo-image-manipulator';

import { downscaleImage } from './downscaleImage';

jest.mock('expo-image-manipulator', () => ({
  ImageManipulator: { manipulate: jest.fn() },
  SaveFormat: { JPEG: 'jpeg' },
}));

/** A picture that tells in its new uri how it was saved. */
function pick(width: number, height: number): void {
  let size = { width, height };
  jest.mocked(ImageManipulator.manipulate).mockReturnValue({
    resize: (to: { width: number }) => {
      size = { width: to.width, height: Math.round((height * to.width) / width) };
    },
    renderAsync: async () => ({
      ...size,
      saveAsync: async (as: object) => ({ uri: JSON.stringify({ ...size, ...as }) }),
    }),
  } as unknown as ReturnType<typeof ImageManipulator.manipulate>);
}

test.each([
  [4000, 3000, 1600, 1200],
  [900, 3200, 450, 1600],
  [1600, 900, 1600, 900],
])('%i × %i becomes a JPEG of %i × %i', async (width, height, newWidth, newHeight) => {
  pick(width, height);
  expect(JSON.parse(await downscaleImage('in.png'))).toEqual({
    width: newWidth,
    height: newHeight,
    format: 'jpeg',
    compress: 0.7,
  });
});

test('what is no picture keeps its own uri', async () => {
  jest.mocked(ImageManipulator.manipulate).mockImplementation(() => {
    throw new Error('no picture');
  });
  expect(await downscaleImage('in.txt')).toBe('in.txt');
});
