import { draftFiles } from '../drafts';

import { draftPictures } from './draftPictures';

test('a picture whose copy was not made before the app ended is taken from where it was picked', async () => {
  const copies = new Map<string, string>();
  jest.spyOn(draftFiles, 'find').mockImplementation(async (id) => copies.get(id) ?? null);
  jest.spyOn(draftFiles, 'keep').mockImplementation(async (id, uri) => {
    if (uri === 'file:///gone.jpg') throw new Error('There is no such file');
    copies.set(id, `file:///kept/${id}`);
  });

  const found = await draftPictures.find({ id: 'a', uri: 'file:///picked.jpg' });
  expect(found).toEqual({ id: 'a', uri: 'file:///kept/a' });
  expect(await draftPictures.find({ id: 'b', uri: 'file:///gone.jpg' })).toBeNull();
});
