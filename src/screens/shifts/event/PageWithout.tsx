import { useNavigation } from '@react-navigation/native';
import type { ReactNode } from 'react';

import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';

/** The event page with a message, when there is nothing else to show. */
export function PageWithout({ children }: { children: ReactNode }) {
  const navigation = useNavigation();
  return <Screen header={<ScreenHeader onBack={navigation.goBack} />}>{children}</Screen>;
}
