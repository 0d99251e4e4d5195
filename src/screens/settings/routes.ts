import { comingScreen } from '../../components/comingScreen';
import type { Routes } from '../../lib/routes';

/** In the tab "Resources". */
export type SettingsRoutes = {
  AppSettings: undefined;
  StyleEditor: undefined;
  Changelog: undefined;
};

export const settingsRoutes: Routes<SettingsRoutes> = {
  AppSettings: { getComponent: () => require('./SettingsScreen').SettingsScreen },
  StyleEditor: { getComponent: () => require('./StyleEditorScreen').StyleEditorScreen },
  Changelog: { getComponent: comingScreen },
};
