// Checks the delay, the order and the calling off of tasks put off until after the start.
test('what may wait comes one by one after the start, also on a phone whose clock is put right meanwhile', async () => {
  jest.useFakeTimers();
  // Imported only now, so that the module loads with the fake timers already in place.
  const { afterStart } = await import('./afterStart');
  const ran: string[] = [];
  afterStart(() => ran.push('first'));
  const callOff = afterStart(() => ran.push('called off'));
  jest.setSystemTime(Date.now() - 60 * 60_000);
  afterStart(() => ran.push('last'));
  callOff();

  jest.advanceTimersByTime(4_900);
  expect(ran).toEqual([]);
  jest.advanceTimersByTime(200);
  expect(ran).toEqual(['first']);
  jest.advanceTimersByTime(1_000);
  expect(ran).toEqual(['first', 'last']);
});
