/** @jest-environment ./src/testing/withBackend.ts */
import AsyncStorage from '@react-native-async-storage/async-storage';

import { loseAnswer } from '@/testing/lostAnswer';
import { MAYA } from '@/testing/people';

import { openLocalFile } from '../services/device/localFile';
import { getDataClient } from '../services/supabaseData';
import { backend, signIn } from '../testing/backend';

import {
  fetchUserProfile,
  fetchUserProfileByAuthId,
  loadCachedUserProfile,
  toProfile,
  updateUserProfile,
  uploadProfilePhoto,
} from './userProfile';
import { clearStatesCache, initializeStatesCache } from './usStates';

// Hands the picture back as it came, so the upload works with the very uri that the test passes
// in.
jest.mock('../services/pictures/preparePicture', () => ({
  preparePicture: async (picture: object) => picture,
}));
// Mocked because there is no real file to open; the photo test sets what openLocalFile returns
// before each upload.
jest.mock('../services/device/localFile');

let authId: string;
beforeAll(async () => {
  jest.spyOn(console, 'log').mockImplementation();
  authId = await signIn('maya@sentrova.test');
});

test('a profile is read by either id and kept for the next time', async () => {
  // Read by the account id, yet the profile carries the legacy id and its copy is stored under
  // that, which is why loadCachedUserProfile finds it with MAYA below.
  const profile = await fetchUserProfileByAuthId(authId);
  expect(profile).toMatchObject({
    id: MAYA,
    fullName: 'Maya Torres',
    role: 'EMT',
    levelNumber: 2,
    charting: true,
    scheduling: false,
    homeStateName: '',
  });
  expect(profile.authorizedRegions).toEqual(profile.authorizedStates);
  expect(await loadCachedUserProfile(MAYA)).toMatchObject({ fullName: 'Maya Torres', charting: true });

  // homeStateName was empty above because the states weren't loaded. With the index in place the
  // same row gives "New York", and nothing else in the profile differs.
  await initializeStatesCache();
  expect(await fetchUserProfile(MAYA)).toEqual({ ...profile, homeStateName: 'New York' });
  // The index is shared by the whole module, so it is emptied again for the tests that follow.
  await clearStatesCache();
});

test('a profile that is not there fails to load; a broken copy counts as none', async () => {
  await expect(fetchUserProfile('nobody')).rejects.toThrow('Supabase profile fetch failed: not found');
  // Half an object, which can't be parsed. The key is the one that cacheKey builds for the id
  // "broken".
  await AsyncStorage.setItem('sentrova_user_profile_broken', '{');
  expect(await loadCachedUserProfile('broken')).toBeNull();
  expect(await loadCachedUserProfile('nobody')).toBeNull();
});

test('people change their own details, and only those', async () => {
  await updateUserProfile({ Pronouns: 'she/her', 'SMS?': false });
  expect(await fetchUserProfile(MAYA)).toMatchObject({ pronouns: 'she/her', smsEnabled: false });

  // Works only because getDataClient returns the same client to the test and to updateUserProfile.
  const request = jest.spyOn(getDataClient(), 'rpc');
  // The cast gets a name past the compiler that ProfileChanges doesn't allow. At run time it has
  // no entry in OWN_COLUMNS, so no changes remain and no request is made.
  await updateUserProfile({ user_level: 10 } as object);
  expect(request).not.toHaveBeenCalled();
  request.mockRestore();

  await backend.fault({ kind: 'refuse', path: 'update_my_profile', body: { message: 'Not now' } });
  await expect(updateUserProfile({ Gender: 'x' })).rejects.toThrow('Failed to update profile: Not now');
});

test('a new photo is stored and shows in the profile, also when the first answer gets lost', async () => {
  const picture = Buffer.from([0xff, 0xd8, 0xff, 0xe0, 1, 2, 3]);
  const picked = jest.mocked(openLocalFile);
  // A size of null means that it isn't known, and the limit is then not checked.
  picked.mockResolvedValue({ size: null, readBase64: async () => picture.toString('base64') });
  // The first answer to the upload goes missing, so the test passes only if uploadProfilePhoto
  // sends the request again.
  loseAnswer('upload-profile-photo');
  await uploadProfilePhoto('file:///picked.jpg');
  const { profilePhoto } = await fetchUserProfile(MAYA);
  // Follows the address in the profile and compares the bytes, which proves that the stored
  // picture is the picked one and not merely that some address was saved.
  const shown = await fetch(profilePhoto!);
  expect(Buffer.from(await shown.arrayBuffer())).toEqual(picture);

  // One byte over 5 * 1024 * 1024 = 5,242,880. Reading would fail with "read", so the message
  // about the size shows that the check comes before the file is read.
  picked.mockResolvedValue({ size: 5_242_881, readBase64: () => Promise.reject(new Error('read')) });
  await expect(uploadProfilePhoto('')).rejects.toThrow('Image too large. Maximum photo size is 5 MB.');

  // An empty file passes the size check and is sent. The refusal comes from the server function,
  // and its message arrives behind the prefix "Photo upload failed".
  picked.mockResolvedValue({ size: 0, readBase64: async () => '' });
  await expect(uploadProfilePhoto('')).rejects.toThrow('Photo upload failed: imageBase64 is required');
});

test('links without a protocol get one, and who has no legacy id is known by the hosted one', () => {
  // Only three columns are given, so everything else shows the defaults of toProfile. The empty
  // list of regions must stay empty: only a missing one is replaced by the states.
  const row = { avatar_url: '//cdn.test/me.jpg', authorized_states: ['a'], authorized_regions: [] };
  const profile = toProfile(row as unknown as Parameters<typeof toProfile>[0], 'hosted-id');
  expect(profile).toMatchObject({
    id: 'hosted-id',
    profilePhoto: 'https://cdn.test/me.jpg',
    authorizedRegions: [],
    travelMode: 'driving',
    division: 'Halvoric',
    levelNumber: 1,
    fullHub: false,
  });
});
