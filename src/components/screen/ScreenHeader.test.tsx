import { fireEvent, screen } from '@testing-library/react-native';

import { renderInApp } from '@/testing/render';

import { ScreenHeader } from './ScreenHeader';

const onBack = jest.fn();
const onRightPress = jest.fn();
beforeEach(() => jest.clearAllMocks());

test('goes back and calls its action', async () => {
  await renderInApp(
    <ScreenHeader title="Edit note" onBack={onBack} rightLabel="Save" onRightPress={onRightPress} />,
  );
  fireEvent.press(screen.getByRole('button', { name: 'Back' }));
  expect(onBack).toHaveBeenCalledTimes(1);
  fireEvent.press(screen.getByRole('button', { name: 'Save' }));
  expect(onRightPress).toHaveBeenCalledTimes(1);
});

test('a disabled action stays in sight and does nothing', async () => {
  await renderInApp(
    <ScreenHeader title="Edit note" rightLabel="Save" rightDisabled onRightPress={onRightPress} />,
  );
  fireEvent.press(screen.getByText('Save'));
  expect(onRightPress).not.toHaveBeenCalled();
});

test('an icon wins over the label, which then names it', async () => {
  await renderInApp(
    <ScreenHeader title="Crew" rightIcon="add" rightLabel="Add" onRightPress={onRightPress} />,
  );
  expect(screen.queryByText('Add')).toBeNull();
  expect(screen.getByRole('button', { name: 'Add' })).toBeOnTheScreen();
});

test('a page without a title yet has no empty heading', async () => {
  await renderInApp(<ScreenHeader onBack={onBack} />);
  expect(screen.queryByRole('header')).toBeNull();
});

test('draws no action that would do nothing', async () => {
  await renderInApp(<ScreenHeader title="Crew" rightLabel="Save" />);
  expect(screen.queryByText('Save')).toBeNull();
  expect(screen.queryByRole('button')).toBeNull();
});
