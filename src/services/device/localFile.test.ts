import { dropLostRecordings, findTakenFile } from './localFile';

interface MockFile {
  modificationTime: number;
  size: number;
}
const mockFiles = new Map<string, MockFile>();
jest.mock('expo-file-system', () => {
  class File {
    uri;
    constructor(uri: string) {
      this.uri = uri;
    }
    get modificationTime() {
      return mockFiles.get(this.uri)?.modificationTime;
    }
    get size() {
      return mockFiles.get(this.uri)?.size;
    }
    delete() {
      mockFiles.delete(this.uri);
    }
  }
  class Directory {
    exists = true;
    list = () => [...mockFiles.keys()].map((uri) => new File(uri));
  }
  return { File, Directory, Paths: { cache: 'cache' } };
});

const store = (name: string, ageMs: number, size = 1) =>
  mockFiles.set(name, { modificationTime: Date.now() - ageMs, size });

beforeEach(() => mockFiles.clear());

test('a recording that the end of the app has cut off goes, and one that is being made stays', async () => {
  store('cut off', 3_600_000);
  store('being made', 500);
  await dropLostRecordings();
  expect([...mockFiles.keys()]).toEqual(['being made']);
});

test('what the camera stored last is found, and nothing if the user took nothing', async () => {
  const openedAt = Date.now() - 60_000;
  store('taken earlier', 90_000);
  store('cancelled', 10_000, 0);
  expect(await findTakenFile(openedAt)).toBeNull();
  store('taken last', 20_000);
  store('taken first', 40_000);
  expect(await findTakenFile(openedAt)).toBe('taken last');
});
