/** @jest-environment ./src/testing/withBackend.ts */
import { act, fireEvent, screen, waitFor } from '@testing-library/react-native';

import { createTask, deleteTask } from '@/api/home/tasks';
import { randomUuid } from '@/lib/randomUuid';
import { isAutoReloadBlocked } from '@/services/autoReload';
import { drafts } from '@/services/unsent/drafts';
import { navigationRef } from '@/services/navigation';
import { backend } from '@/testing/backend';
import { chartIdOf } from '@/testing/charts';
import { openScreen } from '@/testing/openScreen';

const editor = { title: 'Notes', fieldKey: 'notes', initialValue: 'Left knee' };

test('asks before typed text is thrown away by back or by a notification, and saving asks nothing', async () => {
  await openScreen('maya@sentrova.test', 'AppSettings');
  act(() => navigationRef.navigate('TextEditor', editor));
  fireEvent.changeText(await screen.findByLabelText('Notes'), 'Left knee, swollen');

  fireEvent.press(screen.getByRole('button', { name: 'Back' }));
  fireEvent.press(await screen.findByRole('button', { name: 'Keep editing' }));
  expect(screen.getByDisplayValue('Left knee, swollen')).toBeTruthy();
  // While the form has unsaved changes, an update must not restart the app.
  expect(isAutoReloadBlocked()).toBe(true);

  // A tap on a notification navigates like this.
  act(() => navigationRef.navigate('ShiftsTab'));
  expect(await screen.findByText('Discard changes?')).toBeTruthy();
  fireEvent.press(await screen.findByRole('button', { name: 'Keep editing' }));
  expect(screen.getByDisplayValue('Left knee, swollen')).toBeTruthy();

  fireEvent.press(screen.getByRole('button', { name: 'Save' }));
  await waitFor(() => expect(screen.queryByDisplayValue('Left knee, swollen')).not.toBeOnTheScreen());
  expect(screen.queryByText('Discard changes?')).toBeNull();
});

test('what is typed for a record is there again after the app ended in its editor', async () => {
  await openScreen('maya@sentrova.test', 'AppSettings');
  const kept = { ...editor, draftKey: 'notes of a patient' };
  act(() => navigationRef.navigate('TextEditor', kept));
  fireEvent.changeText(await screen.findByLabelText('Notes'), 'Left knee, swollen');
  await waitFor(async () => expect(await drafts.read(kept.draftKey)).toContain('swollen'));
  await screen.unmount();

  await openScreen('maya@sentrova.test', 'AppSettings');
  act(() => navigationRef.navigate('TextEditor', kept));
  await screen.findByDisplayValue('Left knee, swollen');
  fireEvent.press(screen.getByRole('button', { name: 'Save' }));
  await waitFor(async () => expect(await drafts.read(kept.draftKey)).toBeNull());
});

test('a form keeps what is being typed in the editor of one of its texts, and gets the old text back', async () => {
  await openScreen('maya@sentrova.test', 'TaskEditor');
  const open = async () => {
    fireEvent.press(await screen.findByRole('button', { name: /^Notes/ }));
    return screen.findByLabelText('Notes');
  };
  fireEvent.changeText(await open(), 'Two splints');
  await waitFor(async () => expect(await drafts.read('new task')).toContain('Two splints'));
  await screen.unmount();

  await openScreen('maya@sentrova.test', 'TaskEditor');
  await screen.findByText('Two splints');
  fireEvent.changeText(await open(), 'None');
  fireEvent.press(screen.getAllByRole('button', { name: 'Back' }).at(-1)!);
  fireEvent.press(await screen.findByRole('button', { name: 'Discard' }));
  await waitFor(() => expect(navigationRef.getCurrentRoute()?.name).toBe('TaskEditor'));
  expect(screen.getByText('Two splints')).toBeTruthy();
  expect(screen.queryByText('None')).toBeNull();
});

test('of what was changed on a record nothing stays on the phone once it is deleted', async () => {
  const taskId = randomUuid();
  const draftKey = `task ${taskId}`;
  await openScreen('maya@sentrova.test', 'AppSettings');
  await createTask({ title: 'Count the splints', notes: '', dueDate: null }, taskId);
  act(() => navigationRef.navigate('TaskEditor', { taskId }));
  fireEvent.press(await screen.findByRole('button', { name: /^Notes/ }));
  fireEvent.changeText(await screen.findByLabelText('Notes'), 'Two');
  fireEvent.press(screen.getAllByRole('button', { name: 'Save' }).at(-1)!);
  await waitFor(async () => expect(await drafts.read(draftKey)).toContain('Two'));

  fireEvent.press(await screen.findByRole('button', { name: 'Delete task' }));
  fireEvent.press(await screen.findByRole('button', { name: 'Delete' }));
  await waitFor(() => expect(navigationRef.getCurrentRoute()?.name).toBe('AppSettings'));
  await waitFor(async () => expect(await drafts.read(draftKey)).toBeNull());
});

test('what is typed while somebody deletes its record stays, and says that it can’t be saved', async () => {
  const last = (name: string) => screen.getAllByRole('button', { name }).at(-1)!;
  await openScreen('maya@sentrova.test', 'AppSettings');
  for (const isTypedBefore of [true, false]) {
    const taskId = randomUuid();
    await createTask({ title: 'Count the splints', notes: '', dueDate: null }, taskId);
    act(() => navigationRef.navigate('TaskEditor', { taskId }));
    fireEvent.press(await screen.findByRole('button', { name: /^Notes/ }));
    const type = async () => fireEvent.changeText(await screen.findByLabelText('Notes'), 'Two');
    if (isTypedBefore) await type();
    await act(() => deleteTask(taskId));
    if (isTypedBefore) {
      // The form already has the text, since it gets each letter as it is typed. So the editor can go back to it.
      fireEvent.press(last('Save'));
      await waitFor(() => expect(navigationRef.getCurrentRoute()?.name).toBe('TaskEditor'));
    }
    await screen.findByText(/so it can.t be saved/);
    if (!isTypedBefore) await type();
    expect(last('Save')).toBeDisabled();
    if (isTypedBefore) expect(screen.getByText('Two')).toBeOnTheScreen();
    else expect(screen.getByDisplayValue('Two')).toBeOnTheScreen();

    fireEvent.press(last('Back'));
    fireEvent.press(await screen.findByRole('button', { name: 'Discard' }));
    await waitFor(() =>
      expect(navigationRef.getCurrentRoute()?.name).toBe(isTypedBefore ? 'AppSettings' : 'TaskEditor'),
    );
  }
});

test('what a colleague enters while the same text is open in its editor is overwritten only when asked', async () => {
  const charts = () => backend.serviceClient().from('charts');
  const chartId = await chartIdOf(backend, 'Marcus Feld');
  const change = (to: object) => charts().update(to).eq('id', chartId).throwOnError();
  await change({ allergies: 'None', patient_age: '41' });
  await openScreen('ada@sentrova.test', 'EditDemographics', { chartId });
  // The form gets each letter of the allergies while they are typed, but the age only when the editor is closed.
  for (const [label, theirs, mine] of [
    ['Allergies', 'Penicillin', 'Latex'],
    ['Age', '47', '14'],
  ] as const) {
    fireEvent.press(await screen.findByRole('button', { name: new RegExp(`^${label}`) }));
    const field = await screen.findByLabelText(label);
    await change(label === 'Age' ? { patient_age: theirs } : { allergies: theirs });
    await screen.findByText(theirs, { includeHiddenElements: true });
    fireEvent.changeText(field, mine);
    fireEvent.press(screen.getByRole('button', { name: 'Save' }));
    fireEvent.press(await screen.findByRole('button', { name: 'Save Changes' }));
    await screen.findByText(new RegExp(`${label}: ${theirs}`));
    fireEvent.press(screen.getByRole('button', { name: 'Cancel' }));
  }
});

test('a question that is answered after its form was saved and closed closes nothing else', async () => {
  await openScreen('maya@sentrova.test', 'AppSettings');
  act(() => navigationRef.navigate('TextEditor', editor));
  fireEvent.changeText(await screen.findByLabelText('Notes'), 'Left knee, swollen');
  const save = screen.getByRole('button', { name: 'Save' });
  fireEvent.press(screen.getByRole('button', { name: 'Back' }));
  const discard = await screen.findByRole('button', { name: 'Discard' });
  fireEvent.press(save);
  await waitFor(() => expect(navigationRef.getCurrentRoute()?.name).toBe('AppSettings'));
  fireEvent.press(discard);
  expect(navigationRef.getCurrentRoute()?.name).toBe('AppSettings');
});
