import { openLocalFile } from '@/services/device/localFile';
import { preparePicture } from '@/services/pictures/preparePicture';
import { uploadFile } from '@/services/pictures/uploadFile';

import { uploadChartPicture } from './uploadPicture';

jest.mock('@/services/device/localFile');
jest.mock('@/services/pictures/preparePicture');
jest.mock('@/services/pictures/uploadFile');
jest.mock('./attachments');

const send = (id: string) =>
  uploadChartPicture({
    id,
    chartId: 'chart',
    category: 'injury_photo',
    takenAt: 1,
    picture: { uri: `file:${id}`, mimeType: 'image/jpeg', name: 'photo.jpg' },
    uploadedBy: null,
  }).catch(() => 'waits');

test('without a network, waiting photos are opened one at a time, and again only if the phone has emptied its cache', async () => {
  let open = 0;
  const prepare = jest.mocked(preparePicture).mockImplementation(async (picture) => {
    expect((open += 1)).toBe(1);
    await new Promise(setImmediate);
    open -= 1;
    return { ...picture, uri: `${picture.uri}-small` };
  });
  const upload = jest.mocked(uploadFile).mockRejectedValue(new TypeError('Network request failed'));
  const known = jest.mocked(openLocalFile).mockResolvedValue({ size: 1, readBase64: async () => '' });
  const photos = ['wound', 'finger', 'card'];
  for (let time = 0; time < 3; time++) await Promise.all(photos.map(send));
  expect(prepare).toHaveBeenCalledTimes(3);
  expect(upload).toHaveBeenCalledTimes(9);
  expect(upload.mock.lastCall![0].uri).toBe('file:card-small');

  known.mockRejectedValueOnce(new Error('The file is no longer on this phone'));
  await send('wound');
  expect(prepare).toHaveBeenCalledTimes(4);
});
