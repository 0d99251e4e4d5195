import { act, renderHook } from '@testing-library/react-native';

import { showAlert } from '@/services/alert';
import { drafts } from '@/services/unsent/drafts';

import { useKeptPatients } from './keptPatients';

jest.mock('@/services/alert');
let mockIsLoadingShift = false;
jest.mock('@/contexts/shifts/ShiftProvider', () => ({
  useShift: () => ({ shiftAtWork: null, isLoadingShift: mockIsLoadingShift }),
}));
jest.mock('@/contexts/crew/ActiveAssignmentProvider', () => ({
  useActiveAssignment: () => ({ incident: null, isTold: false }),
}));

test('whoever signs in is asked once about a patient without a chart, when their shift is known', async () => {
  const call = { incident: { id: 'call', incidentNum: 7 }, unitIdSearchable: 'CART 1' };
  await drafts.keep('field-patient:call', JSON.stringify(call));
  const settle = () => act(() => new Promise((done) => setTimeout(done, 50)));

  const { rerender } = renderHook(useKeptPatients);
  mockIsLoadingShift = true;
  rerender({});
  await settle();
  expect(showAlert).not.toHaveBeenCalled();

  mockIsLoadingShift = false;
  rerender({});
  await settle();
  expect(showAlert).toHaveBeenCalledTimes(1);
});
