import { Image } from 'expo-image';
import { ImageManipulator } from 'expo-image-manipulator';

import { openPicture } from './openPicture';

/** The longest side of a picture that this phone can open. */
const LONGEST_SIDE = 4096;

interface Photo {
  width: number;
  height: number;
}

const photos: Record<string, Photo> = {
  'small.jpg': { width: 1200, height: 900 },
  'usual.jpg': { width: 4000, height: 3000 },
  'sideways.jpg': { width: 6000, height: 8000 },
};

jest.mock('expo-image', () => ({ Image: { loadAsync: jest.fn() } }));
jest.mock('expo-image-manipulator', () => ({ ImageManipulator: { manipulate: jest.fn() }, SaveFormat: {} }));
jest.mock('../device/localFile');

function shrink({ width, height }: Photo, to: Partial<Photo>): Photo {
  const scale = Math.min(1, (to.width ?? Infinity) / width, (to.height ?? Infinity) / height);
  return { width: width * scale, height: height * scale };
}

beforeEach(() => {
  jest
    .mocked(Image.loadAsync)
    .mockReset()
    .mockImplementation(async (uri, limits) => {
      const photo = photos[uri as string];
      if (!photo) throw new Error('Unknown format');
      return shrink(photo, { width: limits?.maxWidth, height: limits?.maxHeight }) as never;
    });
  jest.mocked(ImageManipulator.manipulate).mockImplementation((from) => {
    let photo = typeof from === 'string' ? photos[from] : (from as unknown as Photo);
    return {
      resize: (to: Partial<Photo>) => void (photo = shrink(photo!, to)),
      async renderAsync() {
        if (!photo || Math.max(photo.width, photo.height) > LONGEST_SIDE)
          throw new Error('Loading bitmap failed');
        return { ...photo, release() {} };
      },
      release() {},
    } as never;
  });
});

test.each([
  { name: 'small.jpg', width: 1200, height: 900, copies: 0 },
  { name: 'usual.jpg', width: 1600, height: 1200, copies: 0 },
  { name: 'sideways.jpg', width: 1200, height: 1600, copies: 1 },
])('$name opens, and leaves $copies copies on the phone', async ({ name, width, height, copies }) => {
  expect(await openPicture(name, 1600)).toMatchObject({ width, height });
  expect(Image.loadAsync).toHaveBeenCalledTimes(copies);
});

test('a broken picture fails', async () => {
  await expect(openPicture('broken.jpg', 1600)).rejects.toThrow('Unknown format');
});
