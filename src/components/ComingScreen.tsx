import { useNavigation, useNavigationState, useRoute } from '@react-navigation/native';

import { Button } from './Button';
import { Screen } from './Screen';
import { Notice } from './states/Notice';

/** Shown in place of a feature that isn't built yet. */
export function ComingScreen() {
  const navigation = useNavigation();
  const { name } = useRoute();
  const isFirst = useNavigationState(({ index }) => index === 0);
  return (
    <Screen>
      <Notice
        icon="construct-outline"
        color="accent"
        title={featureName(name)}
        message="This part of the app is still being built. It will open here as soon as it is ready."
      >
        {!isFirst && <Button label="Go back" kind="secondary" onPress={navigation.goBack} />}
      </Notice>
    </Screen>
  );
}

/** "MyTimesheets" is shown as "My Timesheets", "DOBPicker" as "DOB Picker". */
function featureName(routeName: string): string {
  return routeName.replace(/([a-z\d])(?=[A-Z])|([A-Z])(?=[A-Z][a-z])/g, '$& ');
}
