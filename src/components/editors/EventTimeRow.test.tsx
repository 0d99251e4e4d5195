import { screen } from '@testing-library/react-native';

import { AlertHost } from '@/components/overlays/AlertHost';
import { renderInApp } from '@/testing/render';
import { press } from '@/testing/press';

import { EventTimeRow } from './EventTimeRow';

test('the time at the event is shown and picked by the clocks there, whatever the phone’s own say', async () => {
  const onChange = jest.fn();
  const value = new Date('2026-06-06T03:30:00.000Z');
  await renderInApp(
    <EventTimeRow label="Off-Time" value={value} timeZone="Pacific/Honolulu" onChange={onChange} />,
  );
  press(/Fri, Jun 5, 17:30 HST/);
  press('4 June 2026');
  press('Confirm');
  press('Hour 18');
  press('Confirm');
  expect(onChange).toHaveBeenCalledWith(new Date('2026-06-05T04:30:00.000Z'));
});

test('a picked time that comes twice as the clocks go back is the one that is meant', async () => {
  const onChange = jest.fn();
  const value = new Date('2026-11-01T05:10:00.000Z');
  await renderInApp(
    <>
      <EventTimeRow label="Off-Time" value={value} timeZone="America/New_York" onChange={onChange} />
      <AlertHost />
    </>,
  );
  press(/Sun, Nov 1, 01:10 EDT/);
  press('Confirm');
  press('Minute 40');
  press('Confirm');
  expect(onChange).not.toHaveBeenCalled();
  press('01:40 EST');
  expect(onChange.mock.calls).toEqual([[new Date('2026-11-01T06:40:00.000Z')]]);
});

test('the days around the first and the last moment are offered by the clocks there', async () => {
  const limits = {
    earliest: new Date('2026-06-06T03:30:00.000Z'),
    latest: new Date('2026-06-06T10:15:00.000Z'),
  };
  const row = { label: 'Off-Time', value: limits.earliest, timeZone: 'Pacific/Honolulu', ...limits };
  await renderInApp(<EventTimeRow {...row} onChange={jest.fn()} />);
  press(/Fri, Jun 5, 17:30 HST/);
  const days = screen.getAllByRole('button', { name: /\d June 2026$/, disabled: false });
  expect(days.map((day) => day.props.accessibilityLabel)).toEqual(['5 June 2026', '6 June 2026']);
});
