import { act, fireEvent, screen } from '@testing-library/react-native';
import { View } from 'react-native';

import { renderInApp } from '@/testing/render';

import { SeverityBar } from './SeverityBar';

const LEFT = 20;
const WIDTH = 300;
const SATURATION = { name: 'SpO₂', min: 70, max: 100, zones: [], labels: [] };

afterEach(() => jest.restoreAllMocks());

test('a bar follows one finger, while the heel of the hand rests and others tap elsewhere', async () => {
  jest.spyOn(View.prototype, 'measureInWindow').mockImplementation((tell) => tell(LEFT, 0, WIDTH, 44));
  const moved = jest.fn();
  await renderInApp(<SeverityBar {...SATURATION} value={90} dotColor="green" onValueChange={moved} />);
  const bar = screen.getByLabelText('SpO₂');
  act(() => void fireEvent(bar, 'layout'));

  const at = (identifier: number, value: number) => ({
    identifier,
    pageX: LEFT + ((value - SATURATION.min) / (SATURATION.max - SATURATION.min)) * WIDTH,
  });
  type Touch = ReturnType<typeof at>;
  /** Android reports each touch by itself, and with it all that are down. */
  const report = (event: string, touch: Touch, touches: Touch[]) =>
    fireEvent(bar, event, { nativeEvent: { ...touch, touches } });
  const move = (...touches: Touch[]) => touches.forEach((touch) => report('responderMove', touch, touches));

  const heel = at(1, 72);
  report('responderGrant', at(0, 90), [at(0, 90)]);
  report('responderStart', heel, [at(0, 90), heel]);
  move(at(0, 94), heel);
  expect(moved).toHaveBeenLastCalledWith(94);

  report('responderEnd', at(0, 94), [heel]);
  report('responderStart', at(0, 80), [at(0, 80), heel]);
  move(at(0, 81), heel);
  expect(moved).toHaveBeenLastCalledWith(94);

  report('responderEnd', at(0, 81), [heel]);
  report('responderEnd', heel, []);
  report('responderGrant', at(0, 85), [at(0, 85)]);
  expect(moved).toHaveBeenLastCalledWith(85);
});
