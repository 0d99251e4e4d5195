import { useNavigation } from '@react-navigation/native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';

import { Column } from '../basics/Box';
import { Button } from '../basics/Button';
import { Notice } from './Notice';

interface AccessDeniedProps {
  /** The feature's name, as the user knows it. */
  feature: string;
  message?: string;
}

/** What a screen shows in place of its content to somebody who may not see it. */
export function AccessDenied({
  feature,
  message = `You don't have permission to access ${feature}. Contact an administrator if you believe this is in error.`,
}: AccessDeniedProps) {
  const navigation = useNavigation();
  const insets = useSafeAreaInsets();
  return (
    <Column fill background="background" style={{ paddingTop: insets.top, paddingBottom: insets.bottom }}>
      <Notice
        icon="lock-closed"
        color="destructive"
        title="Access Denied"
        titleSize="headline"
        message={message}
      >
        <Button label="Go Back" accessibilityLabel="Go back" onPress={() => navigation.goBack()} />
      </Notice>
    </Column>
  );
}
