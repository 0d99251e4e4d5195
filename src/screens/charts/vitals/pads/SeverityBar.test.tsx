import { act, fireEvent, screen } from '@testing-library/react-native';
import { View } from 'react-native';

import { renderInApp } from '@/testing/render';

import { SeverityBar } from './SeverityBar';

const WIDTH = 300;
const SATURATION = { name: 'SpO₂', min: 70, max: 100, zones: [], labels: [] };

test('a bar follows one finger, wherever it lies, while the heel of the hand rests and others tap elsewhere', async () => {
  let left = 20;
  Object.assign(View.prototype, { getBoundingClientRect: () => ({ left, width: WIDTH }) });
  const moved = jest.fn();
  await renderInApp(<SeverityBar {...SATURATION} value={90} dotColor="green" onValueChange={moved} />);
  const bar = screen.getByLabelText('SpO₂');
  act(() => void fireEvent(bar, 'layout', { nativeEvent: { layout: { width: WIDTH } } }));

  const at = (identifier: number, value: number) => ({
    identifier,
    pageX: left + ((value - SATURATION.min) / (SATURATION.max - SATURATION.min)) * WIDTH,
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
  // On a turned tablet, the bar has the same size in another place.
  left = 250;
  report('responderGrant', at(0, 85), [at(0, 85)]);
  expect(moved).toHaveBeenLastCalledWith(85);
});
