/*
 * Runs the two note hooks against the real draft store, with only the alert mocked. One test
 * follows a note from the end of its call through a failed send to a successful one; the other
 * checks that a kept note shows for its own call alone.
 */
import { renderHook, waitFor } from '@testing-library/react-native';

import type { ActiveIncident } from '@/api/dispatch/activeIncident';
import { drafts } from '@/services/unsent/drafts';
import { showAlert } from '@/services/alert';

import { noteDraftOf, useKeptNote, useUnsentNote } from './crewNote';

jest.mock('@/services/alert', () => ({ showAlert: jest.fn() }));

test('a note that was typed when the call ended can still be sent, again and again until it is in', async () => {
  const alert = jest.mocked(showAlert);
  // The mocked alert draws nothing, so a press means calling the handler of the named button in
  // the latest alert.
  const press = (name: string) => alert.mock.lastCall![2]!.find(({ text }) => text === name)!.onPress!();
  const send = jest.fn().mockRejectedValueOnce(new Error('no network')).mockResolvedValue(undefined);
  const call = { id: 'call', incidentNum: 5 } as ActiveIncident;
  const { rerender } = renderHook(
    ({ incident }: { incident: ActiveIncident | null }) => useUnsentNote(incident, send),
    { initialProps: { incident: call as ActiveIncident | null } },
  );
  // Drafts hold the text as JSON, which the hook parses before it offers the note.
  await drafts.keep(noteDraftOf('call'), JSON.stringify('Allergic to latex'));
  rerender({ incident: null });
  await waitFor(() => expect(alert).toHaveBeenCalledTimes(1));
  expect(alert.mock.lastCall![1]).toBe('#5: Allergic to latex');
  press('Save note');
  await waitFor(() => expect(alert).toHaveBeenCalledTimes(2));
  press('Save note');
  await waitFor(async () => expect(await drafts.read(noteDraftOf('call'))).toBeNull());
  // Equal arguments include the note's id, so the second try sends the same note and not a new
  // one.
  expect(send.mock.calls[1]).toEqual(send.mock.calls[0]);
});

test('a note that could not be sent shows again when its call is opened, and only there', async () => {
  const show = jest.fn();
  await drafts.keep(noteDraftOf('seizure'), JSON.stringify('On blood thinners'));
  const { rerender } = renderHook(({ id }: { id: string }) => useKeptNote(id, () => show(id)), {
    initialProps: { id: 'another' },
  });
  // No draft was kept for "another", so `show` may run only after this change.
  rerender({ id: 'seizure' });
  await waitFor(() => expect(show.mock.calls).toEqual([['seizure']]));
});
