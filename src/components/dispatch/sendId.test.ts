import { sendIdOf } from './sendId';

test('what is sent again keeps its id, also from a form that was opened anew', () => {
  const first = sendIdOf('call 1').idFor('pale');
  expect(sendIdOf('call 1').idFor('pale')).toBe(first);
  expect(sendIdOf('call 2').idFor('pale')).not.toBe(first);
  expect(sendIdOf('call 1').idFor('pale, cold')).not.toBe(first);

  const second = sendIdOf('call 1').idFor('pale');
  sendIdOf('call 1').hasArrived();
  expect(sendIdOf('call 1').idFor('pale')).not.toBe(second);
});
