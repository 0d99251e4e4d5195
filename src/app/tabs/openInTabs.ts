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
 *
 * A screen that has opened an editor stays below it, to take what the editor hands back. If that screen's record is opened
 * again, a second screen shows it.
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
      const next = router.getStateForAction(state, { ...action, payload }, options);
      if (!next || !isAboveOwnEditor(next)) return next;
      // Without the ids of records, the router doesn't find the screen that is open already.
      return router.getStateForAction(state, { ...action, type: 'PUSH' }, { ...options, routeGetIdList: {} });
    },
  };
}

/** Whether the screen in front has opened an editor that lies below it now. */
function isAboveOwnEditor({ routes }: { routes: readonly { key?: string; params?: object }[] }): boolean {
  const front = routes.at(-1)?.key;
  const openers = routes.map(({ params }) => (params as { openedBy?: string } | undefined)?.openedBy);
  return front !== undefined && openers.includes(front);
}

function inMain({ name: screen, params }: Target): Target | null {
  if (screen in tabs) return { name: 'Main', params: { screen, params } };
  const tab = screen in moreRoutes ? 'MoreTab' : screen in chatTabRoutes ? 'ChatTab' : null;
  // `initial: false` puts the tab's first screen below the opened one, to go back to.
  return tab && { name: 'Main', params: { screen: tab, params: { screen, params, initial: false } } };
}
