import { CommonActions, type NavigationAction, type NavigationState } from '@react-navigation/native';

import { createResultSlot, type ResultSlot } from '@/lib/state/resultSlot';

/** What an editor of one field hands back: the field by the name that its opener gave, and the new value as text. */
export interface FieldResult {
  fieldKey: string;
  value: string;
}

/** The results of the text editor, and of pickers in which the value can also be typed. */
export const textResult = createResultSlot<FieldResult>();
export const { set: setPendingTextResult, consume: consumePendingTextResult } = textResult;

/** The route parameter in which an opener finds the value of its field. */
export function editedParam(fieldKey: string): string {
  return `_edited_${fieldKey}`;
}

/** The navigation object of a screen, as far as going back needs it. */
interface Navigation {
  getState(): NavigationState | undefined;
  dispatch(action: NavigationAction): void;
  goBack(): void;
}

/** How an editor ends after saving: the opener gets the result, even if the navigator refuses the parameter. */
export function handBack(navigation: Navigation, slot: ResultSlot<FieldResult>, result: FieldResult): void {
  slot.set(result);
  navigateBackWithParams(navigation, { [editedParam(result.fieldKey)]: result.value });
}

/** Closes an editor, and lays the parameters over those of the screen that shows then. */
export function navigateBackWithParams(navigation: Navigation, params: object): void {
  const state = navigation.getState();
  const below = state?.routes.at(-2);
  if (state && below) {
    try {
      const { source, target } = focusedRoute(state, below);
      navigation.dispatch({ ...CommonActions.setParams(params), source, target });
    } catch {
      // A result that was also put into the editor's slot still arrives.
    }
  }
  navigation.goBack();
}

type AnyState = NavigationState | NonNullable<NavigationState['routes'][number]['state']>;
type AnyRoute = AnyState['routes'][number];

/** The innermost screen that shows on a route, and its navigator. */
function focusedRoute(navigator: AnyState, route: AnyRoute): { source?: string; target?: string } {
  const nested = route.state;
  const focused = nested?.routes[nested.index ?? 0];
  return nested && focused ? focusedRoute(nested, focused) : { source: route.key, target: navigator.key };
}
