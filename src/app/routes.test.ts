import { navigationRef } from '../services/navigation';
import { signedInRoutes, signedOutRoutes } from './routes';
import { chatTabRoutes, moreRoutes } from './tabs/routes';

test.each(Object.entries({ ...signedInRoutes, ...signedOutRoutes, ...chatTabRoutes, ...moreRoutes }))(
  '%s has a screen',
  (_name, { getComponent }) => {
    expect(getComponent()).toBeInstanceOf(Function);
  },
);

test('the type check refuses wrong names and parameters', () => {
  const navigate: typeof navigationRef.navigate = () => {};

  navigate('ChartDetail', { chartId: 'c1', initialTab: 'chat' });
  // @ts-expect-error -- no such route
  navigate('ChartDetails', { chartId: 'c1' });
  // @ts-expect-error -- no parameters
  navigate('ChartDetail');
  // @ts-expect-error -- one is missing
  navigate('SmsThread', { channelTag: 'sch' });
  // @ts-expect-error -- a misspelt one
  navigate('EventsList', { filters: 'today' });

  navigate('MyTravel');
  navigate('MoreTab', { screen: 'MyTravel' });
  navigate('Main', { screen: 'MoreTab', params: { screen: 'OpsTaskQueue', params: { eventId: 'e1' } } });
  // @ts-expect-error -- a screen of another tab
  navigate('Main', { screen: 'ChatTab', params: { screen: 'MyTravel' } });
});
