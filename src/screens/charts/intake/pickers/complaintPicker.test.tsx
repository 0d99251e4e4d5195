/** @jest-environment ./src/testing/withBackend.ts */
import { fireEvent, screen, waitFor } from '@testing-library/react-native';

import { openScreen } from '@/testing/openScreen';

import { pickedComplaint } from './pickerResults';

test('a complaint is charted in one’s own words, unless one is called just so', async () => {
  await openScreen('maya@sentrova.test', 'ChiefComplaintPicker', {
    patientType: 'sick',
    currentComplaint: '',
  });
  const search = (text: string) =>
    fireEvent.changeText(screen.getByPlaceholderText('Search or describe complaint...'), text);
  const ownWords = () => screen.queryByRole('radio', { name: /^Use “/ });

  search('Stroke ');
  await screen.findByRole('radio', { name: 'Heat stroke' });
  expect(ownWords()).toBeNull();
  search('MI');
  await screen.findByRole('radio', { name: 'Hypothermia' });
  fireEvent.press(screen.getByRole('radio', { name: 'Use “MI”' }));
  await waitFor(() => expect(pickedComplaint.consume()).toEqual({ complaint: 'MI', patientType: 'sick' }));
});
