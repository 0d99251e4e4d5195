/*
 * Checks how alerts for a crew replace one another, show over other windows, hold back the
 * system's back action and stay clear of the keyboard. The assignment context is mocked by an
 * object that captures the listeners CrewAlerts registers, and the tests call these to play the
 * part of dispatch. Sound is a counted mock, and fake timers drive the stages of an alert. The
 * requests queued at module level are shared between tests, so their order matters.
 */
import { act, fireEvent, screen, within } from '@testing-library/react-native';
import type { ReactNode } from 'react';
import { Keyboard, Modal, StyleSheet, Text, View } from 'react-native';

import type { ActiveIncident } from '@/api/dispatch/activeIncident';
import { AlertHost } from '@/components/overlays/AlertHost';
import { askForText } from '@/components/overlays/askForText';
import { BottomSheetModal } from '@/components/overlays/BottomSheetModal';
import { DraggableSheet } from '@/components/overlays/DraggableSheet';
import { FullCover } from '@/components/overlays/FullCover';
import { RisingSheet } from '@/components/overlays/RisingSheet';
import { SheetModal } from '@/components/overlays/SheetModal';
import { TextQuestionHost } from '@/components/overlays/TextQuestionHost';
import { TimePickerModal } from '@/components/overlays/TimePickerModal';
import { PictureViewer } from '@/components/pictures/PictureViewer';
import { showCallNumber } from '@/contexts/crew/callNumber';
import type { OosAlertInfo } from '@/contexts/crew/crewTerminal';
import { queueAlert } from '@/services/alertQueue';
import { renderInApp } from '@/testing/render';

import { CrewAlerts } from './CrewAlerts';

/**
 * Filled in when CrewAlerts registers its listeners, so a test can call them only after rendering.
 * The "mock" prefix lets the hoisted jest.mock factories refer to them.
 */
let mockAssign: (incident: Partial<ActiveIncident>) => void;
let mockClear: (closed: Pick<ActiveIncident, 'incidentNum'> | null) => void;
let mockPost: (name: string) => void;
let mockOutOfService: (info: Pick<OosAlertInfo, 'reason'>) => void;
/**
 * One object for all renders keeps the setters identical, so the listeners aren't registered anew
 * each time.
 */
const mockTerminal = {
  setOnIncidentAssigned: (show: typeof mockAssign) => (mockAssign = show),
  setOnIncidentCleared: (show: typeof mockClear) => (mockClear = show),
  setOnPostAssigned: (show: typeof mockPost) => (mockPost = show),
  setOnOosAssigned: (show: typeof mockOutOfService) => (mockOutOfService = show),
};
/**
 * The factory below wraps this in a function, because it can run before this constant has its
 * value.
 */
const mockSound = jest.fn(async () => {});
jest.mock('@/contexts/crew/ActiveAssignmentProvider', () => ({ useActiveAssignment: () => mockTerminal }));
jest.mock('@/contexts/session/SessionLockProvider', () => ({ useSessionLock: () => ({ isLocked: false }) }));
jest.mock('@/contexts/session/AuthProvider', () => ({ useAuth: () => ({}) }));
jest.mock('@/services/device/alertSound', () => ({ playDispatchAlert: () => mockSound() }));
jest.mock('@/services/device/feel', () => ({ feel: () => {} }));
/**
 * Counts the holds on the system's back action that haven't been released yet: taking one adds 1,
 * its release subtracts 1.
 */
let mockBacksTaken = 0;
jest.mock('@/services/device/systemBack', () => ({
  takeSystemBack() {
    mockBacksTaken++;
    return () => void mockBacksTaken--;
  },
}));
// The tests use the cover that Android has.
jest.mock('@/components/overlays/FullCover', () => jest.requireActual('@/components/overlays/FullCover.tsx'));

test('a call that is taken back at once is no longer announced, and the next one is', async () => {
  await renderInApp(
    <>
      <Text>Dashboard</Text>
      <CrewAlerts />
    </>,
  );
  await act(async () => mockAssign({ callType: 'FALL', incidentNum: 5 }));
  screen.getByText('#5');
  await act(async () => mockClear(null));
  expect(screen.queryByText('#5')).toBeNull();
  screen.getByText('Incident Cleared');
  await act(async () => mockAssign({ callType: 'HEAT', incidentNum: 6 }));
  screen.getByText('#6');
  expect(screen.queryByText('Incident Cleared')).toBeNull();
  await act(async () => mockClear({ incidentNum: 6 }));
  expect(screen.queryByText('#6')).toBeNull();
  screen.getByText('#6 was closed');
});

// The number in each row is how often the call sounds once it takes over. "#5" is among the lines
// of call 5, so its details follow silently, whereas "#4" belongs to another call and the new one
// sounds.
test.each([
  ['a post', 1, () => mockPost('Gate 4')],
  ['a break', 1, () => mockOutOfService({ reason: 'OOS - Meal Break' })],
  ['its number alone', 0, () => showCallNumber('5')],
  ['the number of another', 1, () => showCallNumber('4')],
])('a call takes the place of %s, also just as that ends, and sounds %i times', async (_, sounds, raise) => {
  await renderInApp(
    <>
      <Text>Dashboard</Text>
      <CrewAlerts />
    </>,
  );
  const badges = () => screen.queryAllByText(/ASSIGNED|OUT OF SERVICE/).map(({ props }) => props.children);
  jest.useFakeTimers();
  // An alert starts to leave after 200 + 2200 = 2400 ms. The first value replaces it midway, at
  // 1200. The second crosses that moment, since 2300 + 200 = 2500, so the old alert starts to
  // leave just as the new one is raised and mustn't take it along.
  for (const passed of [1_000, 2_300]) {
    await act(async () => void raise());
    expect(badges()).toHaveLength(1);
    // Forgets the sound of the first alert, so that only the call's own is counted.
    mockSound.mockClear();
    await act(async () => jest.advanceTimersByTime(passed));
    await act(async () => {
      mockAssign({ callType: 'FALL', incidentNum: 5 });
      jest.advanceTimersByTime(200);
    });
    expect(badges()).toEqual(['INCIDENT ASSIGNED']);
    screen.getByText('FALL');
    expect(mockSound).toHaveBeenCalledTimes(sounds);
    // Longer than the 3000 ms that an alert takes with its fade out, so none may be left.
    await act(async () => jest.advanceTimersByTime(3_100));
    expect(badges()).toEqual([]);
  }
  jest.useRealTimers();
});

// Both wait here until a host renders, which gives the two host entries in OPEN something to show.
// The question must stay unanswered until the test of the back action, which looks for it again.
queueAlert('Delete?');
void askForText({ title: 'Why not?' });
const nothing = () => {};
const form = <Text>a form</Text>;
const OPEN: Record<string, ReactNode> = {
  'a sheet': (
    <SheetModal visible onRequestClose={nothing}>
      {form}
    </SheetModal>
  ),
  'a form': (
    <BottomSheetModal visible onClose={nothing}>
      {form}
    </BottomSheetModal>
  ),
  'a sheet that rises': (
    <RisingSheet visible onClose={nothing}>
      {form}
    </RisingSheet>
  ),
  'a sheet that one pulls': (
    <DraggableSheet source="drug" keyOf={String} stops={['60%']} onClose={nothing}>
      {() => form}
    </DraggableSheet>
  ),
  'a picker': <TimePickerModal visible selectedTime={new Date()} onSelect={nothing} onClose={nothing} />,
  'a picture': <PictureViewer source="file:///a.jpg" label="a picture" onClose={nothing} />,
  'a text that is asked for': <TextQuestionHost />,
  'a question': <AlertHost />,
  'a cover': <FullCover>{form}</FullCover>,
};

// Each entry brings exactly one Modal, and the call has to appear inside it instead of opening a
// second.
test.each(Object.entries(OPEN))('a call shows over %s, also one that opens meanwhile', async (_, open) => {
  const app = (isOpen: boolean) => (
    <>
      <Text>Dashboard</Text>
      <CrewAlerts />
      {isOpen && open}
    </>
  );
  await renderInApp(app(true));
  const windows = () => screen.UNSAFE_queryAllByType(Modal);
  expect(windows()).toHaveLength(1);
  mockSound.mockClear();
  await act(async () => mockAssign({ callType: 'FALL', incidentNum: 5 }));
  const isSeen = () => windows().map((one) => within(one).queryByText('#5') !== null);
  expect(isSeen()).toEqual([true]);
  // With the window gone the call must still show once, and it moves into the window when that
  // opens again. The single sound proves that these moves don't start the alert over.
  screen.rerender(app(false));
  expect(screen.getAllByText('#5')).toHaveLength(1);
  screen.rerender(app(true));
  expect(isSeen()).toEqual([true]);
  expect(mockSound).toHaveBeenCalledTimes(1);
});

test('back answers no question and leaves no screen that a call hides', async () => {
  // Sends the request to close, which Android's back action triggers, to every open window.
  const press = () => {
    for (const window of screen.UNSAFE_getAllByType(Modal)) fireEvent(window, 'requestClose');
  };
  const close = jest.fn();
  await renderInApp(
    <>
      <CrewAlerts />
      <SheetModal visible onRequestClose={close}>
        {form}
      </SheetModal>
      <AlertHost />
    </>,
  );
  jest.useFakeTimers();
  await act(async () => mockAssign({ callType: 'FALL', incidentNum: 5 }));
  press();
  // The alert holds the back action while it shows, so neither the question nor the sheet reacts.
  expect(mockBacksTaken).toBe(1);
  screen.getByText('Delete?');
  expect(close).not.toHaveBeenCalled();
  await act(async () => jest.advanceTimersByTime(3_100));
  // Once the alert is over, the same press answers the question and asks the sheet to close.
  press();
  expect(mockBacksTaken).toBe(0);
  expect(screen.queryByText('Delete?')).toBeNull();
  expect(close).toHaveBeenCalledTimes(1);
  jest.useRealTimers();
});

// The session mock reports no lock, so CrewAlerts does raise the alert, and it's the cover marked
// as a lock that keeps it out of its window.
test('only the lock hides what the call is', async () => {
  await renderInApp(
    <>
      <CrewAlerts />
      <FullCover isLock>{form}</FullCover>
    </>,
  );
  await act(async () => mockAssign({ callType: 'FALL', incidentNum: 5 }));
  expect(within(screen.UNSAFE_getByType(Modal)).queryByText('#5')).toBeNull();
});

test('a call stands above a keyboard that is open already', async () => {
  jest.spyOn(Keyboard, 'isVisible').mockReturnValue(true);
  jest.spyOn(Keyboard, 'metrics').mockReturnValue({ screenX: 0, screenY: 500, width: 390, height: 344 });
  await renderInApp(
    <>
      <Text>Dashboard</Text>
      <CrewAlerts />
    </>,
  );
  await act(async () => mockAssign({ callType: 'FALL', incidentNum: 5 }));
  // The event climbs from the text to the nearest ancestor that handles layout, the view that
  // measures the free height. The keyboard starts at 500 of 844, which leaves a padding of 344.
  fireEvent(screen.getByText('#5'), 'layout', { nativeEvent: { layout: { height: 844 } } });
  const around = screen.UNSAFE_getAllByType(View).map(({ props }) => StyleSheet.flatten(props.style));
  expect(around).toContainEqual(expect.objectContaining({ paddingBottom: 344 }));
});
