import type { RouteProp } from '@react-navigation/native';
import type { NativeStackNavigationOptions, NativeStackNavigationProp } from '@react-navigation/native-stack';
import type { ReactElement } from 'react';

/**
 * The screens of an area by route name. `Params` names every route with the type of its parameters (`undefined` where
 * there are none), and must be a `type`, not an interface.
 */
export type Routes<Params extends object> = {
  [Name in keyof Params]: {
    /** Loads the screen's code only when the screen is first opened, so that the app starts faster. */
    getComponent: () => Screen<ScreenProps<Params, Name>>;
    /** How the screen is presented, unless it is a card that slides in without the stack's own header. */
    options?: NativeStackNavigationOptions | OptionsOf<Pick<ScreenProps<Params, Name>, 'route'>>;
    /**
     * What the screen is about, such as a shift's id. Opened for something else, the screen then lies above the open one
     * instead of replacing it.
     */
    getId?: IdOf<{ params: Params[Name] }>;
  };
};

/** What a screen is given: `ScreenProps<EditorRoutes, 'TextEditor'>`. */
export interface ScreenProps<Params extends object, Name extends keyof Params> {
  route: RouteProp<{ [Key in keyof Params]: Params[Key] & (object | undefined) }, Name>;
  navigation: NativeStackNavigationProp<AllRoutes>;
}

/** All routes that a screen can open, its own area's and the others'. */
type AllRoutes = { [Name in keyof ReactNavigation.RootParamList]: ReactNavigation.RootParamList[Name] };

/** Written as methods, so that the navigator can take the screens of all areas in one list. */
type Screen<Props> = { draw(props: Props): ReactElement | null }['draw'];
type OptionsOf<Props> = { present(props: Props): NativeStackNavigationOptions }['present'];
type IdOf<Props> = { identify(props: Props): string | undefined }['identify'];
