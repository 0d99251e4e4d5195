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
