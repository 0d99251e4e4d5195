/*
 * Checks what the layers over a screen promise: others can tell when one is open, each gets insets
 * that fit it, and they close or hide when the screen below loses the focus. Further tests follow
 * a toast to the highest layer, reopen a draggable sheet and answer queued text questions in turn.
 * Navigation is replaced by objects whose `addListener` keeps the listener, so that a test can
 * send the event itself.
 */
import { NavigationContext, type NavigationProp, type ParamListBase } from '@react-navigation/native';
import { act, fireEvent, screen } from '@testing-library/react-native';
import { Button, Modal, Text } from 'react-native';

import { HeaderProvider } from '@/contexts/shell/HeaderProvider';
import { isLayerOpen } from '@/contexts/shell/openLayers';
import { useScreenInsets } from '@/contexts/shell/useScreenInsets';
import { endQuestions } from '@/services/waitingQuestions';
import { renderInApp } from '@/testing/render';
import { press } from '@/testing/press';

import { AppToastProvider, useAppToast } from './AppToastProvider';
import { askForText } from './askForText';
import { BottomSheetModal } from './BottomSheetModal';
import { Dialog } from './Dialog';
import { DraggableSheet } from './DraggableSheet';
import { Layer } from './Layer';
import { TextQuestionHost } from './TextQuestionHost';

function Insets() {
  const { top, bottom } = useScreenInsets();
  return <Text>{`covered ${top} ${bottom}`}</Text>;
}

test('whoever would interrupt knows of a layer while it shows', async () => {
  const app = (isOpen: boolean) => (
    <>
      <Text>a screen</Text>
      <Layer visible={isOpen} />
    </>
  );
  await renderInApp(app(false));
  expect(isLayerOpen()).toBe(false);
  screen.rerender(app(true));
  expect(isLayerOpen()).toBe(true);
});

test("what floats above a tab doesn't reach the layers that are opened from it", async () => {
  await renderInApp(
    <HeaderProvider>
      <Insets />
      <Layer>
        <Insets />
      </Layer>
      <BottomSheetModal visible onClose={() => {}}>
        <Insets />
      </BottomSheetModal>
    </HeaderProvider>,
  );
  // The texts come in the order of the tree. The first stands directly in `HeaderProvider` and
  // gets 100 and 88, the `Layer` inside the same provider gets 47 and 34, and the sheet leaves its
  // content nothing to keep free.
  expect(screen.getAllByText(/^covered/).map(({ props }) => props.children)).toEqual([
    'covered 100 88',
    'covered 47 34',
    'covered 0 0',
  ]);
});

test('what lies over a screen closes when a notice leads to another one', async () => {
  let leave = () => {};
  const screenBelow = {
    // The comma expression stores the listener and returns an unsubscribe function that does
    // nothing.
    addListener: (_: 'blur', listener: () => void) => ((leave = listener), () => {}),
  } as unknown as NavigationProp<ParamListBase>;
  const onClose = jest.fn();
  const sheet = (visible: boolean) => (
    <NavigationContext value={screenBelow}>
      <Text>a screen</Text>
      <BottomSheetModal visible={visible} onClose={onClose}>
        <Text>a sheet</Text>
      </BottomSheetModal>
    </NavigationContext>
  );
  await renderInApp(sheet(false));
  // Nothing is open yet, so leaving the screen must not call `onClose`.
  leave();
  expect(onClose).not.toHaveBeenCalled();
  screen.rerender(sheet(true));
  leave();
  expect(onClose).toHaveBeenCalledTimes(1);
});

test('a form that waits is only hidden meanwhile', async () => {
  const listeners: Record<string, () => void> = {};
  const screenBelow = {
    addListener: (event: string, listener: () => void) => ((listeners[event] = listener), () => {}),
  } as unknown as NavigationProp<ParamListBase>;
  const onClose = jest.fn();
  await renderInApp(
    <NavigationContext value={screenBelow}>
      <Text>a screen</Text>
      <Dialog waits title="A form" onClose={onClose}>
        <Text>its fields</Text>
      </Dialog>
    </NavigationContext>,
  );
  act(() => listeners.blur!());
  expect(screen.queryByText('its fields')).toBeNull();
  act(() => listeners.focus!());
  screen.getByText('its fields');
  // Here `waits` makes the difference to the sheet above: the dialog hides without telling its
  // caller to close it.
  expect(onClose).not.toHaveBeenCalled();
});

test('a toast shows once: on the highest layer, and below the status bar', async () => {
  function Save() {
    const { showToast } = useAppToast();
    return <Button title="Save" onPress={() => showToast('Saved')} />;
  }
  const app = (isOpen: boolean) => (
    <AppToastProvider>
      <Save />
      <Layer visible={isOpen} testID="sheet">
        <Text>a sheet</Text>
      </Layer>
    </AppToastProvider>
  );
  await renderInApp(app(true));
  press('Save');
  // Climbs from the toast's text to the nearest `Modal`; reaching the root without one means that
  // the toast is drawn on the page. `getByText` throws on two matches, so this also proves that
  // the toast shows once.
  const isOnSheet = () => {
    let place = screen.getByText('Saved').parent;
    while (place && place.type !== Modal) place = place.parent;
    return place !== null;
  };
  expect(isOnSheet()).toBe(true);
  screen.rerender(app(false));
  expect(isOnSheet()).toBe(false);
});

test('a draggable sheet opens for each new source, and shows the last one until it has gone', async () => {
  const onClose = jest.fn();
  const sheet = (drug: { name: string } | null) => (
    <>
      <Text>page</Text>
      <DraggableSheet source={drug} keyOf={({ name }) => name} stops={['60%', '92%']} onClose={onClose}>
        {({ name }) => <Text>{name}</Text>}
      </DraggableSheet>
    </>
  );
  await renderInApp(sheet(null));
  screen.rerender(sheet({ name: 'Ketamine' }));
  screen.getByText('Ketamine');

  // The system's back button closes the sheet, and its caller may be slow to clear the source.
  act(() => screen.UNSAFE_getByType(Modal).props.onRequestClose());
  expect(onClose).toHaveBeenCalledTimes(1);
  // A new object with the same name has the same key, so it doesn't reopen the sheet that the back
  // button closed. Only an empty source in between makes the name count as new.
  screen.rerender(sheet({ name: 'Ketamine' }));
  expect(screen.queryByText('Ketamine')).toBeNull();

  screen.rerender(sheet(null));
  screen.rerender(sheet({ name: 'Ketamine' }));
  screen.getByText('Ketamine');
  screen.rerender(sheet(null));
  // The back button accounts for one call. Clearing the source twice, once after the sheet had
  // closed and once while it was open, adds only one more.
  expect(onClose).toHaveBeenCalledTimes(2);
  expect(screen.queryByText('Ketamine')).toBeNull();
});

test('a text is asked for, one after the other', async () => {
  await renderInApp(
    <>
      <Text>page</Text>
      <TextQuestionHost />
    </>,
  );
  let answers: Promise<(string | null)[]>;
  act(() => {
    answers = Promise.all([
      askForText({ title: 'Why not?' }),
      askForText({ title: 'Anything else?', isOptional: true }),
      askForText({ title: 'Name', text: 'Gate 4' }),
    ]);
  });
  // The first question isn't optional and its field is empty, so it can't be confirmed yet.
  expect(screen.getByRole('button', { name: 'OK' })).toBeDisabled();
  fireEvent.changeText(screen.getByLabelText('Your answer'), ' Too far ');
  press('OK');
  press('OK');
  press('Cancel');
  // The typed answer is trimmed, the optional question accepts an empty text, and Cancel gives
  // null although the field held 'Gate 4'.
  expect(await answers!).toEqual(['Too far', '', null]);
  expect(screen.queryByRole('button')).toBeNull();

  let answer: Promise<string | null>;
  // `void` keeps the promise from `act`, which would otherwise wait for an answer that comes only
  // later.
  act(() => void (answer = askForText({ title: 'Edit message', text: 'Said about a patient' })));
  // Ends the questions that still wait by answering them with null, so that no caller awaits
  // forever.
  act(endQuestions);
  expect(await answer!).toBeNull();
  expect(screen.queryByRole('button')).toBeNull();
});
