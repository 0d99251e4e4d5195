import { act, screen } from '@testing-library/react-native';
import { Text } from 'react-native';

import type { ActiveIncident } from '@/api/dispatch/activeIncident';
import { renderInApp } from '@/testing/render';

import { CrewAlerts } from './CrewAlerts';

let mockAssign: (incident: Partial<ActiveIncident>) => void;
let mockClear: () => void;
const mockTerminal = {
  setOnIncidentAssigned: (show: typeof mockAssign) => (mockAssign = show),
  setOnIncidentCleared: (show: typeof mockClear) => (mockClear = show),
  setOnPostAssigned: () => {},
  setOnOosAssigned: () => {},
};
jest.mock('@/contexts/crew/ActiveAssignmentProvider', () => ({ useActiveAssignment: () => mockTerminal }));
jest.mock('@/contexts/session/SessionLockProvider', () => ({ useSessionLock: () => ({ isLocked: false }) }));
jest.mock('@/services/device/alertSound', () => ({ playDispatchAlert: async () => {} }));
jest.mock('@/services/device/feel', () => ({ feel: () => {} }));

test('a call that is taken back at once is no longer announced, and the next one is', async () => {
  await renderInApp(
    <>
      <Text>Dashboard</Text>
      <CrewAlerts />
    </>,
  );
  await act(async () => mockAssign({ callType: 'FALL', incidentNum: 5 }));
  screen.getByText('#5');
  await act(async () => mockClear());
  expect(screen.queryByText('#5')).toBeNull();
  screen.getByText('Incident Cleared');
  await act(async () => mockAssign({ callType: 'HEAT', incidentNum: 6 }));
  screen.getByText('#6');
  expect(screen.queryByText('Incident Cleared')).toBeNull();
});
