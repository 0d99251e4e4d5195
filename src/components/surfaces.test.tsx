import { useNavigation } from '@react-navigation/native';
import { fireEvent, screen } from '@testing-library/react-native';
import { LinearGradient } from 'expo-linear-gradient';
import { Text } from 'react-native';

import { renderInApp } from '../testing/render';
import { AccessDenied } from './states/AccessDenied';
import { StickyHeader } from './screen/StickyHeader';

jest.mock('@react-navigation/native', () => ({ useNavigation: jest.fn() }));

test('AccessDenied names the feature and leads back', async () => {
  const goBack = jest.fn();
  jest.mocked(useNavigation).mockReturnValue({ goBack });
  await renderInApp(<AccessDenied feature="user impersonation" />);
  expect(screen.getByText(/permission to access user impersonation\. Contact/)).toBeOnTheScreen();
  fireEvent.press(screen.getByRole('button', { name: 'Go back' }));
  expect(goBack).toHaveBeenCalledTimes(1);

  screen.rerender(<AccessDenied feature="Scheduling" message="Ask your lead." />);
  expect(screen.queryByText(/Scheduling/)).toBeNull();
});

test('StickyHeader covers its content and the fade below, and reports the content alone', async () => {
  const onHeightChange = jest.fn();
  await renderInApp(
    <StickyHeader onHeightChange={onHeightChange}>
      <Text>Messages</Text>
    </StickyHeader>,
  );
  expect(screen.root).toHaveStyle({ height: 24 });
  fireEvent(screen.getByText('Messages'), 'layout', { nativeEvent: { layout: { height: 90 } } });
  expect(onHeightChange).toHaveBeenCalledWith(90);
  expect(screen.UNSAFE_getByType(LinearGradient).props.colors[0]).toBe('#0A0A0AFA');
});
