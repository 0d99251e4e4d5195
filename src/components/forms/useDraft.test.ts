import { act, renderHook, waitFor } from '@testing-library/react-native';
import { useState } from 'react';

import { drafts } from '@/services/unsent/drafts';

import { useDraft } from './useDraft';

test('what is sent as soon as it has come back doesn’t come back once more', async () => {
  const draft = JSON.stringify('On my way');
  await drafts.keep('note', draft);
  // A busy phone answers late.
  const answer = new Promise<string>((tell) => setTimeout(() => tell(draft), 50));
  jest.spyOn(drafts, 'read').mockReturnValueOnce(answer);
  const { result, unmount } = renderHook(() => {
    const [text, setText] = useState('');
    useDraft('note', text, setText);
    return { text, setText };
  });
  await waitFor(() => expect(result.current.text).toBe('On my way'));
  act(() => result.current.setText(''));
  unmount();
  await act(async () => {});
  expect(await drafts.read('note')).toBeNull();
});
