/*
 * Ties each settings route to its screen. `undefined` means that a route takes no parameters, and
 * `getComponent` names the screen only when it is called.
 */
import type { Routes } from '@/lib/navigation/routes';

import { ChangelogScreen } from './changelog/ChangelogScreen';
import { SettingsScreen } from './SettingsScreen';
import { StyleEditorScreen } from './StyleEditorScreen';

/** Screens in the tab "Resources". */
export type SettingsRoutes = {
  AppSettings: undefined;
  StyleEditor: undefined;
  Changelog: undefined;
};

export const settingsRoutes: Routes<SettingsRoutes> = {
  AppSettings: { getComponent: () => SettingsScreen },
  StyleEditor: { getComponent: () => StyleEditorScreen },
  Changelog: { getComponent: () => ChangelogScreen },
};
