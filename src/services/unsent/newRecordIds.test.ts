import { showAlert } from '../alert';
import { newRecordIds, whatBecameOf, type Happening, type Sent } from './newRecordIds';

jest.mock('../alert');
/** The server's answer to whether the record has arrived. */
const mockHasArrived = jest.fn<Promise<{ data: boolean }>, []>();
jest.mock('../supabaseData', () => ({
  getDataClient: () => ({ rpc: () => ({ throwOnError: () => mockHasArrived() }) }),
  whoAsks: () => null,
}));

const sent = { id: 'first', words: 'Pale' };

test.each<[string, Happening[], Sent['is'] | null]>([
  ['what is only written', ['touched', 'left'], null],
  ['what is on its way', [sent], 'on its way'],
  ['what got no answer', [sent, 'unanswered'], 'unanswered'],
  ['what was touched after that', [sent, 'unanswered', 'touched'], 'in doubt'],
  ['what was touched before its answer got lost', [sent, 'touched', 'unanswered'], 'in doubt'],
  ['what was left', [sent, 'left'], 'in doubt'],
  ['what was refused', [sent, 'refused'], 'in doubt'],
  ['what was sent once more', [sent, 'unanswered', 'touched', sent], 'on its way'],
  ['what has arrived', [sent, 'unanswered', 'arrived', 'touched'], null],
])('%s: %j', (_case, happenings, is) => {
  expect(happenings.reduce(whatBecameOf, null)).toEqual(is && { ...sent, is });
});

const idUnder = async (key: string) => (await newRecordIds.find(key))?.id;

describe('after a try without an answer', () => {
  const paper = (title: string, uri = 'blob:one') =>
    JSON.stringify({ title, file: { id: 'a photo', uri, width: 4 } });
  // The picture has another address each time the app runs.
  const [SAME, OTHER] = [paper('Brakes', 'blob:two'), paper('Tyres')];

  beforeEach(async () => {
    jest.mocked(showAlert).mockReset();
    mockHasArrived.mockReset();
    await newRecordIds.keep('paper', { id: 'first', words: paper('Brakes') });
  });

  test.each([
    ['the same words keep their id if it isn’t there', SAME, false, null, 'first'],
    ['others get their own', OTHER, false, null, 'second'],
    ['the same words may be another record if it is there', SAME, true, 'Add another', 'second'],
    ['or the same one', SAME, true, "It's the same", 'first'],
    ['others may be another record', OTHER, true, 'Add another', 'second'],
    ['or a correction, which isn’t sent as a record', OTHER, true, 'Keep editing', null],
  ])('%s', async (_case, words, data, answer, id) => {
    mockHasArrived.mockResolvedValue({ data });
    jest
      .mocked(showAlert)
      .mockImplementation((_title, _message, buttons) =>
        buttons!.find(({ text }) => text === answer)!.onPress!(),
      );
    expect(await newRecordIds.take('paper', words, () => 'second')).toBe(id);
    expect(jest.mocked(showAlert).mock.calls.map(([title]) => title)).toEqual(
      answer ? ['Earlier entry saved'] : [],
    );
    expect(await idUnder('paper')).toBe(id ?? 'first');
  });

  test('nothing goes out while nobody can tell, but where the server doesn’t know the question it does', async () => {
    mockHasArrived.mockRejectedValue(new TypeError('Network request failed'));
    await expect(newRecordIds.take('paper', OTHER, () => 'second')).rejects.toThrow('Network request failed');
    expect(await idUnder('paper')).toBe('first');

    mockHasArrived.mockRejectedValue({ code: 'PGRST202', message: 'Could not find the function' });
    expect(await newRecordIds.take('paper', SAME, () => 'second')).toBe('first');
    expect(await newRecordIds.take('paper', OTHER, () => 'second')).toBe('second');
  });
});
