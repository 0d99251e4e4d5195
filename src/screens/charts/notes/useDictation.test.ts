import { act, renderHook, waitFor } from '@testing-library/react-native';

import { waitingAlerts } from '@/services/alertQueue';
import { dropLocalFile } from '@/services/device/localFile';
import { invokeEdgeFunction } from '@/services/supabaseData';

import { useDictation } from './useDictation';

jest.mock('@/services/supabaseData', () => ({ invokeEdgeFunction: jest.fn() }));
jest.mock('@/services/device/localFile', () => ({
  openLocalFile: async () => ({ readBase64: async () => 'c291bmQ=' }),
  dropLocalFile: jest.fn(),
}));
jest.mock('@/services/device/microphone', () => ({
  mayRecord: async () => true,
  recordSound: async () => ({ stop: async () => 'file:///said.m4a' }),
}));

test('what was dictated is kept until the server has answered', async () => {
  jest.spyOn(console, 'warn').mockImplementation();
  jest.mocked(invokeEdgeFunction).mockRejectedValueOnce(new TypeError('Network request failed'));
  jest.mocked(invokeEdgeFunction).mockResolvedValueOnce({ data: { cleaned: 'Calm.' }, error: null });
  const write = jest.fn();
  const { result } = await renderHook(() => useDictation('treatment_notes', write));
  await act(async () => result.current.start());
  await waitFor(() => expect(result.current.phase).toBe('recording'));
  const now = Date.now();
  jest.spyOn(Date, 'now').mockReturnValue(now + 1_000);
  await act(async () => result.current.stop());
  await waitFor(() => expect(waitingAlerts()).toMatchObject([{ title: 'Transcription Error' }]));
  expect(dropLocalFile).not.toHaveBeenCalled();

  const again = waitingAlerts()[0]!.buttons.find(({ text }) => text === 'Try again');
  await act(async () => again!.onPress!());
  expect(write).toHaveBeenCalledWith('Calm.');
  expect(dropLocalFile).toHaveBeenCalledWith('file:///said.m4a');
});
