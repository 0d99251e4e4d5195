/*
 * Mounts two buttons under the toast provider and drives a fake clock to check how long a toast
 * stays, how a second one replaces it, and that the hook throws without a provider.
 */
import { act, render, screen } from '@testing-library/react-native';
import { Button } from 'react-native';

import { renderInApp } from '@/testing/render';
import { press } from '@/testing/press';

import { AppToastProvider, useAppToast } from './AppToastProvider';

function Caller() {
  const { showToast } = useAppToast();
  return (
    <>
      <Button title="Save" onPress={() => showToast('Saved', '')} />
      <Button title="Decline" onPress={() => showToast('Declined', 'You can undo this.', 'success')} />
    </>
  );
}

/**
 * Wrapped in `act`, so that what the timers change is rendered before the next expectation.
 */
const pass = (milliseconds: number) => act(() => jest.advanceTimersByTime(milliseconds));

describe('a toast', () => {
  beforeEach(async () => {
    jest.useFakeTimers();
    await renderInApp(
      <AppToastProvider>
        <Caller />
      </AppToastProvider>,
    );
  });
  afterEach(() => jest.useRealTimers());

  test('shows for three and a half seconds and fades', () => {
    press('Decline');
    expect(screen.getByText('You can undo this.')).toBeOnTheScreen();
    pass(3500);
    expect(screen.getByText('Declined')).toBeOnTheScreen();
    pass(400);
    expect(screen.queryByText('Declined')).toBeNull();
  });

  // At 1000 ms the first toast's hide timer is still pending. At 3600 ms it has fired, and the 180
  // ms fade is about 100 ms along.
  test.each([
    ['is still shown', 1000],
    ['is fading out', 3600],
  ])('takes the place of one that %s, and stays its full time', (_state, later) => {
    press('Decline');
    pass(later);
    press('Save');
    expect(screen.queryByText('Declined')).toBeNull();
    pass(3500);
    expect(screen.getByText('Saved')).toBeOnTheScreen();
    pass(400);
    expect(screen.queryByText('Saved')).toBeNull();
  });
});

test('says who is to blame outside its provider', () => {
  // React logs an error thrown while rendering, so the console is silenced here.
  jest.spyOn(console, 'error').mockImplementation();
  expect(() => render(<Caller />)).toThrow('useAppToast must be used within AppToastProvider');
});
