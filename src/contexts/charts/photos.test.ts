/*
 * Runs the store of unsent photos through failed and repeated uploads, with the chart API mocked
 * and the photo files replaced by spies. Leaving the store and following it again as the same user
 * plays the part of an app that ended and started anew. A test sets how the upload or the lookup
 * fails, sends, and then looks at the store, AsyncStorage, the spies or the alert queue. Mocks and
 * alerts are shared by the whole module, so a later test has to allow for what an earlier one
 * left.
 */
import AsyncStorage from '@react-native-async-storage/async-storage';
import { waitFor } from '@testing-library/react-native';

import { fetchChartAttachments, type ChartAttachment } from '@/api/charts/attachments';
import { updateChart } from '@/api/charts/chart';
import { uploadChartPicture } from '@/api/charts/uploadPicture';
import { waitingAlerts } from '@/services/alertQueue';
import { draftFiles } from '@/services/unsent/drafts';
import { UnopenedPicture } from '@/services/pictures/preparePicture';

import { keepWhileAttached, photos, sendUnknownPhoto } from './photos';

jest.mock('@/api/charts/uploadPicture');
jest.mock('@/api/charts/chart');
jest.mock('@/api/charts/attachments');

test('the photo of an unknown patient goes on its way again after the app has ended, as the same one', async () => {
  jest.spyOn(console, 'warn').mockImplementation();
  jest.spyOn(draftFiles, 'find').mockResolvedValue('file:///photo.jpg');
  const forget = jest.spyOn(draftFiles, 'forget').mockResolvedValue();
  // A network error is no UnopenedPicture, so it passes through uploadUnlessBroken and ends
  // deliver before the photo is dropped.
  const upload = jest.mocked(uploadChartPicture).mockRejectedValue(new TypeError('Network request failed'));
  const leave = photos.follow('maya');
  sendUnknownPhoto('chart', 'unknown-chart');
  await waitFor(() => expect(upload).toHaveBeenCalled());
  leave();
  // The file has to outlast the failed upload, since the next start reads the picture from it
  // again.
  expect(forget).not.toHaveBeenCalled();

  upload.mockResolvedValue('charts/chart/photo.jpg');
  const leaveAgain = photos.follow('maya');
  await waitFor(() =>
    expect(updateChart).toHaveBeenCalledWith('chart', { unknown_photo_url: 'charts/chart/photo.jpg' }),
  );
  // The id and takenAt come from the kept photo and aren't made anew, so both tries send equal
  // arguments. A fresh id would make the retry look like a second photo.
  expect(upload.mock.lastCall).toEqual(upload.mock.calls[0]);
  await waitFor(() => expect(forget).toHaveBeenCalledWith('unknown-chart'));
  expect(await AsyncStorage.getAllKeys()).toEqual([]);
  leaveAgain();
});

test('a picture that was being attached when the app ended is sent at the next start, unless it was given up', async () => {
  jest.spyOn(draftFiles, 'keep').mockResolvedValue();
  jest.spyOn(draftFiles, 'find').mockResolvedValue('file:///kept.jpg');
  jest.spyOn(draftFiles, 'forget').mockResolvedValue();
  const upload = jest.mocked(uploadChartPicture).mockRejectedValue(new TypeError('Network request failed'));
  // The last assertion must not see the call that the unknown patient's photo made.
  jest.mocked(updateChart).mockClear();
  const picture = { uri: 'file:///cache.jpg', mimeType: 'image/jpeg', name: 'wound.jpg' };
  const attached = { chartId: 'chart', category: 'injury_photo', takenAt: 1, uploadedBy: 'maya', picture };
  const leave = photos.follow('maya');
  await keepWhileAttached({ ...attached, id: 'wound' });
  const forget = await keepWhileAttached({ ...attached, id: 'finger' });
  // True because the photo was still waiting. The same call drops it, which leaves only 'wound'
  // for the next start.
  expect(forget()).toBe(true);
  expect(await photos.send('wound')).toBe('kept');
  leave();

  // The reset clears the recorded calls as well as the rejection, so the list compared below
  // starts with the second follow.
  upload.mockReset().mockResolvedValue('charts/chart/wound.jpg');
  const leaveAgain = photos.follow('maya');
  await waitFor(() => expect(upload).toHaveBeenCalled());
  await waitFor(async () => expect(await AsyncStorage.getAllKeys()).toEqual([]));
  const kept = { ...picture, uri: 'file:///kept.jpg' };
  // A single call shows that 'finger' stayed given up. The uri is that of the kept copy, because
  // keepWhileAttached leaves the cache's uri out of what it stores.
  expect(upload.mock.calls).toEqual([[{ ...attached, id: 'wound', picture: expect.objectContaining(kept) }]]);
  expect(updateChart).not.toHaveBeenCalled();
  leaveAgain();
});

test('a photo that has gone from the phone is told once and waits no more, unless another tab has sent it', async () => {
  jest.spyOn(console, 'warn').mockImplementation();
  // Without a file, deliver skips the upload and asks the server whether the photo has arrived.
  jest.spyOn(draftFiles, 'find').mockResolvedValue(null);
  jest.spyOn(draftFiles, 'forget').mockResolvedValue();
  // While this lookup fails, nobody can tell a lost photo from one that was sent elsewhere, so
  // deliver must neither drop it nor tell the user.
  const lookUp = jest
    .mocked(fetchChartAttachments)
    .mockRejectedValue(new TypeError('Network request failed'));
  const leave = photos.follow('maya');
  const [lost, sent] = ['lost', 'sent'].map((id) => ({ id, chartId: 'chart', takenAt: 1, file: id }));
  photos.keep('lost', lost!);
  photos.keep('sent', sent!);
  expect(await photos.send('lost')).toBe('kept');
  expect(waitingAlerts()).toEqual([]);

  lookUp.mockResolvedValue([{ id: 'sent' } as ChartAttachment]);
  // The server now lists 'sent' but not 'lost'. Two sends of 'lost' overlap here, and still just
  // one alert may come of them.
  await Promise.all([photos.send('lost'), photos.send('sent'), photos.send('lost')]);
  expect(waitingAlerts().map(({ title }) => title)).toEqual(['Photo lost']);
  expect([photos.find('lost'), photos.find('sent')]).toEqual([undefined, undefined]);
  await waitFor(async () => expect(await AsyncStorage.getAllKeys()).toEqual([]));
  leave();
});

test('a photo that the phone can never open is told once and given up, but not while it may just be short of memory', async () => {
  jest.spyOn(console, 'warn').mockImplementation();
  jest.spyOn(draftFiles, 'find').mockResolvedValue('file:///broken.jpg');
  // Spying on a method that is already spied on returns the same spy, so earlier calls are cleared
  // before the test checks that nothing was forgotten.
  const forget = jest.spyOn(draftFiles, 'forget').mockClear().mockResolvedValue();
  jest.mocked(fetchChartAttachments).mockResolvedValue([]);
  const upload = jest.mocked(uploadChartPicture).mockRejectedValue(new UnopenedPicture('No memory'));
  // The alert about 'lost' may still be waiting, so the test counts from here.
  const before = waitingAlerts().length;
  const leave = photos.follow('maya');
  photos.keep('broken', { id: 'broken', chartId: 'chart', takenAt: 1, file: 'broken' });
  // Stays below the 50 tries of TRIES_TO_OPEN. Each failure stores the photo again with unopened
  // raised by one.
  for (let time = 0; time < 45; time++) expect(await photos.send('broken')).toBe('kept');
  // Set before leaving, so that a send which the next follow starts by itself fails on the network
  // and doesn't count as a failure to open.
  upload.mockRejectedValue(new TypeError('Network request failed'));
  leave();

  const leaveAgain = photos.follow('maya');
  await waitFor(() => expect(photos.find('broken')).toBeDefined());
  expect(await photos.send('broken')).toBe('kept');
  expect([forget.mock.calls, waitingAlerts().length]).toEqual([[], before]);

  upload.mockRejectedValue(new UnopenedPicture('Broken'));
  // Ten tries are enough only if the count survived the restart: from 45, the fifth at the latest
  // reaches 50. The sends after that find no photo and must not alert again.
  for (let time = 0; time < 10; time++) await photos.send('broken');
  expect(waitingAlerts().slice(before)).toEqual([
    expect.objectContaining({ title: 'Photo lost', message: expect.stringContaining("can't be opened") }),
  ]);
  expect(photos.find('broken')).toBeUndefined();
  expect(forget).toHaveBeenCalledWith('broken');
  leaveAgain();
});
