/** @jest-environment ./src/testing/withBackend.ts */
import { act, fireEvent, screen, waitFor } from '@testing-library/react-native';

import { addToNote } from '@/contexts/charts/notes';
import { backend } from '@/testing/backend';
import { chartIdOf } from '@/testing/charts';
import { openScreen } from '@/testing/openScreen';

afterEach(() => jest.restoreAllMocks());

test('a letter that is typed as a dictated sentence arrives removes no word, and what the user deletes stays deleted', async () => {
  const chartId = await chartIdOf(backend, 'Jordan Dale');
  await openScreen('maya@sentrova.test', 'NarrativeEditor', {
    ...{ chartId, field: 'treatment_notes', initialValue: '', title: 'Treatment' },
  });
  const field = await screen.findByLabelText('Treatment');
  fireEvent.changeText(field, 'Pt state');
  await act(() => addToNote(chartId, 'treatment_notes', 'Calm.'));
  expect(field).toHaveDisplayValue('Pt state Calm.');
  // On Android the field reports its old text with the new letter, and no sentence.
  fireEvent.changeText(field, 'Pt states');
  expect(field).toHaveDisplayValue('Pt states Calm.');
  fireEvent.changeText(field, 'Pt states ');
  expect(field).toHaveDisplayValue('Pt states  Calm.');

  // The field has taken the sentence a moment later.
  await waitFor(() => {
    fireEvent.changeText(field, '');
    expect(field).toHaveDisplayValue('');
  });
});
