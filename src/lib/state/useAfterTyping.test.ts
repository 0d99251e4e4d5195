import { renderHook } from '@testing-library/react-native';

import { useAfterTyping } from './useAfterTyping';

test('a tap counts for what is drawn right after it, and the answer to a question for what was asked', async () => {
  const refund = jest.fn();
  const { result, rerender } = renderHook(
    ({ cents }: { cents: number }) => useAfterTyping(() => refund(cents)),
    {
      initialProps: { cents: 11 },
    },
  );
  const asked = result.current;
  const tapped = result.current();
  rerender({ cents: 118 });
  await tapped;
  expect(refund).toHaveBeenLastCalledWith(118);
  await asked();
  expect(refund).toHaveBeenLastCalledWith(11);
});
