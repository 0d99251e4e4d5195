import { dropLostRecordings } from './localFile';

const mockFiles = new Map<string, number>();
jest.mock('expo-file-system', () => {
  class File {
    name;
    constructor(name: string) {
      this.name = name;
    }
    get modificationTime() {
      return mockFiles.get(this.name);
    }
    delete() {
      mockFiles.delete(this.name);
    }
  }
  class Directory {
    exists = true;
    list = () => [...mockFiles.keys()].map((name) => new File(name));
  }
  return { File, Directory, Paths: { cache: 'cache' } };
});

test('a recording that the end of the app has cut off goes, and one that is being made stays', async () => {
  mockFiles.set('cut off', Date.now() - 3_600_000).set('being made', Date.now() - 500);
  await dropLostRecordings();
  expect([...mockFiles.keys()]).toEqual(['being made']);
});
