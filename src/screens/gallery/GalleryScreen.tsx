import { useNavigation } from '@react-navigation/native';
import { useState } from 'react';

import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { TabSelector } from '@/components/screen/TabSelector';
import { useAppSettings } from '@/theme/AppSettings';

import { BasicsPage } from './BasicsPage';
import { FieldsPage } from './FieldsPage';
import { ListsPage } from './ListsPage';
import { MessagesPage } from './MessagesPage';
import { ShiftsPage } from './ShiftsPage';
import { StatesPage } from './StatesPage';
import { SurfacesPage } from './SurfacesPage';

const PAGES = {
  Basics: BasicsPage,
  Lists: ListsPage,
  Fields: FieldsPage,
  States: StatesPage,
  Surfaces: SurfacesPage,
  Chat: MessagesPage,
  Shifts: ShiftsPage,
};
type PageName = keyof typeof PAGES;

const TABS = Object.keys(PAGES).map((name) => ({ key: name, label: name }));
const ALERTED = new Set(['States']);

/** The pieces of the kit in their states, for whoever builds a screen or changes a piece. */
export function GalleryScreen() {
  const navigation = useNavigation();
  const { themeMode, toggleThemeMode } = useAppSettings();
  const [pageName, setPageName] = useState<PageName>('Basics');
  const Page = PAGES[pageName];
  return (
    <Screen
      header={
        <>
          <ScreenHeader
            title="Screen kit"
            subtitle="What every screen is made of"
            onBack={navigation.canGoBack() ? navigation.goBack : undefined}
            rightIcon={themeMode === 'dark' ? 'sunny-outline' : 'moon-outline'}
            rightLabel={themeMode === 'dark' ? 'Light mode' : 'Dark mode'}
            onRightPress={toggleThemeMode}
          />
          <TabSelector
            tabs={TABS}
            activeTab={pageName}
            alertTabs={ALERTED}
            onTabPress={(key) => setPageName(key as PageName)}
          />
        </>
      }
    >
      <Page />
    </Screen>
  );
}
