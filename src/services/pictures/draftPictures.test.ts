import { draftFiles } from '../unsent/drafts';

import { draftPictures } from './draftPictures';

const photo = (id: string, uri: string) => ({ id, uri, name: 'photo.jpg' });

test('a draft finds its pictures where they lie now, or where they were picked, and does without lost ones', async () => {
  const copies = new Map([['kept', 'file:///now/kept']]);
  jest.spyOn(draftFiles, 'find').mockImplementation(async (id) => copies.get(id) ?? null);
  // Copies pictures that had no copy yet when the app ended.
  jest.spyOn(draftFiles, 'keep').mockImplementation(async (id, uri) => {
    if (uri === 'file:///gone.jpg') throw new Error('There is no such file');
    copies.set(id, `file:///now/${id}`);
  });
  const kept = photo('kept', 'file:///before/kept');
  const picked = photo('picked', 'file:///picked.jpg');
  const lost = photo('lost', 'file:///gone.jpg');

  const draft = {
    changes: { photo: lost, name: 'Vest' },
    before: { photo: null },
    files: [lost, kept, picked],
  };
  expect(JSON.parse(await draftPictures.findIn(JSON.stringify(draft)))).toEqual({
    changes: { name: 'Vest' },
    before: { photo: null },
    files: [photo('kept', 'file:///now/kept'), photo('picked', 'file:///now/picked')],
  });
});
