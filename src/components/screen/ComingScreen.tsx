import { useNavigation, useNavigationState, useRoute } from '@react-navigation/native';

import { useHideSharedHeader } from '@/contexts/shell/useAppHeader';

import { Notice } from '../states/Notice';
import { COMING_TITLES } from './comingTitles';
import { Screen } from './Screen';
import { ScreenHeader } from './ScreenHeader';

/** Shown in place of a feature that isn't built yet. */
export function ComingScreen() {
  const title = titleOf(useRoute().name);
  const isFirst = useNavigationState(({ index }) => index === 0);
  // The first screen of a tab stands below the tabs' own header, and there is nothing to go back to.
  return isFirst ? (
    <Screen>
      <Coming title={title} />
    </Screen>
  ) : (
    <Opened title={title} />
  );
}

function Opened({ title }: { title: string }) {
  const navigation = useNavigation();
  useHideSharedHeader();
  return (
    <Screen header={<ScreenHeader title={title} onBack={navigation.goBack} />}>
      <Coming title={title} />
    </Screen>
  );
}

const Coming = ({ title }: { title: string }) => (
  <Notice
    icon="construct-outline"
    color="accent"
    title={title}
    message="This part of the app is still being built. It will open here as soon as it is ready."
  />
);

/** "MyTimesheets" is "My Timesheets". */
function titleOf(routeName: string): string {
  return COMING_TITLES[routeName] ?? routeName.replace(/([a-z\d])(?=[A-Z])/g, '$1 ');
}
