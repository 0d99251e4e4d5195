import { sendFile } from './sendFile';
import { uploadFile } from './uploadFile';

jest.mock('./sendFile');
let mockAsker = 'maya';
jest.mock('../supabaseData', () => ({
  whoAsks: () => mockAsker,
  getOwnSession: async (refusedToken?: string) => ({ access_token: refusedToken ? 'next' : 'first' }),
}));

const SECOND = 1000;
const film = { bucket: 'films', path: 'gate.mp4', uri: 'file:gate', mimeType: 'video/mp4' };

test('an upload may take long, but is given up when nothing moves any more', async () => {
  jest.useFakeTimers();
  let progress: (part: number) => void;
  jest.mocked(sendFile).mockImplementation(
    ({ onProgress, signal }) =>
      new Promise((_, reject) => {
        progress = onProgress!;
        signal.addEventListener('abort', () => reject(new TypeError('Network request failed')));
      }),
  );
  const ended = jest.fn();
  uploadFile(film).then(ended, ended);
  for (let part = 0; part < 10; part++) {
    await jest.advanceTimersByTimeAsync(45 * SECOND);
    progress!(part / 10);
  }
  expect(ended).not.toHaveBeenCalled();
  await jest.advanceTimersByTimeAsync(61 * SECOND);
  expect(ended).toHaveBeenCalledWith(new TypeError('Network request failed'));
});

test('what was uploaded for somebody who has signed out since goes no further in another name', async () => {
  jest.mocked(sendFile).mockImplementation(async () => {
    mockAsker = 'grace';
    return { status: 200, body: '' };
  });
  await expect(uploadFile(film)).rejects.toThrow('Signed out');
});

test('an upload whose answers get lost takes no try from what is saved with it', async () => {
  jest.useFakeTimers();
  jest
    .mocked(sendFile)
    .mockRejectedValueOnce(new TypeError('Network request failed'))
    .mockRejectedValueOnce(new TypeError('Network request failed'))
    .mockResolvedValue({ status: 409, body: '' });
  const uploaded = uploadFile(film);
  await jest.advanceTimersByTimeAsync(2 * SECOND);
  await expect(uploaded).resolves.toBeUndefined();
});

test('a file that only a hotspot’s page has answered is sent again, and does not count as uploaded', async () => {
  jest.useFakeTimers();
  const page = { status: 200, body: '<!doctype html><title>Welcome</title>' };
  jest.mocked(sendFile).mockReset().mockResolvedValue(page);
  const ended = jest.fn();
  uploadFile(film).then(ended, ended);
  await jest.advanceTimersByTimeAsync(5 * SECOND);
  expect(ended).toHaveBeenCalledWith(expect.objectContaining({ name: 'TypeError' }));

  jest.mocked(sendFile).mockResolvedValueOnce(page).mockResolvedValue({ status: 200, body: '{}' });
  const uploaded = uploadFile(film);
  await jest.advanceTimersByTimeAsync(2 * SECOND);
  await expect(uploaded).resolves.toBeUndefined();
});

test('the status that the file store means is the one in its answer', async () => {
  const answer = (statusCode: string) => ({ status: 400, body: JSON.stringify({ statusCode }) });
  jest.mocked(sendFile).mockReset().mockResolvedValueOnce(answer('409')).mockResolvedValue(answer('544'));
  await expect(uploadFile(film)).resolves.toBeUndefined();
  await expect(uploadFile(film)).rejects.toMatchObject({ status: 544 });
});

test('a file whose token was refused is sent again with the next one', async () => {
  const refusal = { statusCode: '403', error: 'Unauthorized', message: '"exp" claim timestamp check failed' };
  jest
    .mocked(sendFile)
    .mockReset()
    .mockResolvedValueOnce({ status: 400, body: JSON.stringify(refusal) })
    .mockResolvedValue({ status: 200, body: '{}' });
  await uploadFile(film);
  const tokens = jest.mocked(sendFile).mock.calls.map(([{ headers }]) => headers.authorization);
  expect(tokens).toEqual(['Bearer first', 'Bearer next']);
});
