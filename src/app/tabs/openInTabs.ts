import type { NavigationAction, Router, StackNavigationState, ParamListBase } from '@react-navigation/native';

import { chatTabRoutes, moreRoutes } from './routes';
import { tabs } from './tabs';

interface Target {
  name: string;
  params?: object;
}

type RootRouter<Action extends NavigationAction> = Router<StackNavigationState<ParamListBase>, Action>;

/**
 * Lets every screen open the tabs and what is nested in them by the route's name alone, also before a tab has been drawn.
 * There is only one set of tabs: what lies above it is closed.
 */
export function openInTabs<Action extends NavigationAction>(
  router: RootRouter<Action>,
): Partial<RootRouter<Action>> {
  return {
    getStateForAction(state, action, options) {
      if (action.type !== 'NAVIGATE') return router.getStateForAction(state, action, options);
      const target = action.payload as Target;
      const main = state.routeNames.includes(target.name) ? target : inMain(target);
      const payload = main?.name === 'Main' ? { ...main, pop: true } : target;
      return router.getStateForAction(state, { ...action, payload }, options);
    },
  };
}

function inMain({ name: screen, params }: Target): Target | null {
  if (screen in tabs) return { name: 'Main', params: { screen, params } };
  const tab = screen in moreRoutes ? 'MoreTab' : screen in chatTabRoutes ? 'ChatTab' : null;
  // `initial: false` puts the tab's first screen below the opened one, to go back to.
  return tab && { name: 'Main', params: { screen: tab, params: { screen, params, initial: false } } };
}
