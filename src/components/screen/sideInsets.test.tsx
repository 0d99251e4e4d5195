import { screen } from '@testing-library/react-native';
import { StyleSheet, Text } from 'react-native';
import { SafeAreaInsetsContext } from 'react-native-safe-area-context';

import { HeaderProvider } from '@/contexts/shell/HeaderProvider';
import { renderInApp } from '@/testing/render';

import { LoadedList } from '../lists/LoadedList';
import { Screen } from './Screen';
import { ScreenHeader } from './ScreenHeader';
import { StickyHeader } from './StickyHeader';

const CAMERA = 1000;
const text = <Text>Read me</Text>;
const list = (
  <LoadedList
    data={['one']}
    failed={false}
    isRefreshing={false}
    refresh={() => {}}
    keyOf={(item) => item}
    renderItem={() => text}
    empty={text}
  />
);

/** How often the text moves aside for the camera, or down for the status bar. */
function timesClear(edge: 'paddingLeft' | 'paddingTop' = 'paddingLeft'): number {
  let padding = 0;
  for (let view = screen.getByText('Read me').parent; view; view = view.parent) {
    if (typeof view.type !== 'string') continue;
    const { [edge]: room } = StyleSheet.flatten([view.props.style, view.props.contentContainerStyle]) ?? {};
    if (typeof room === 'number') padding += room;
  }
  return Math.floor(padding / CAMERA);
}

test.each([
  ['a screen', <Screen key="">{text}</Screen>],
  ['its footer', <Screen key="" footer={text} />],
  ['a list', list],
  [
    'a list in a screen',
    <Screen key="" scroll={false}>
      {list}
    </Screen>,
  ],
  ['the header of the tabs', <StickyHeader key="">{text}</StickyHeader>],
])('on a phone held sideways the text of %s stands beside the camera', async (_what, element) => {
  await renderInApp(
    <HeaderProvider>
      <SafeAreaInsetsContext.Provider value={{ top: 0, right: 0, bottom: 0, left: CAMERA }}>
        {element}
      </SafeAreaInsetsContext.Provider>
    </HeaderProvider>,
  );
  expect(timesClear()).toBe(1);
});

test('a list below a header leaves the status bar to it', async () => {
  await renderInApp(
    <SafeAreaInsetsContext.Provider value={{ top: CAMERA, right: 0, bottom: 0, left: 0 }}>
      <Screen scroll={false} header={<ScreenHeader title="Crew" />}>
        {list}
      </Screen>
    </SafeAreaInsetsContext.Provider>,
  );
  expect(timesClear('paddingTop')).toBe(0);
});
