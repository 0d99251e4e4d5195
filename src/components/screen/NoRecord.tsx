import { useNavigation } from '@react-navigation/native';

import type { IconName } from '../basics/Icon';
import { EmptyState } from '../states/EmptyState';
import { NotLoaded, type NotLoadedProps } from '../states/NotLoaded';
import { Screen } from './Screen';
import { ScreenHeader } from './ScreenHeader';

interface NoRecordProps {
  /** Of the screen. */
  title: string;
  icon: IconName;
  /** What to say once it is known that there is none. */
  missing: string;
  /** What `useLoaded` gives, and the words for its failure. Without it there is none. */
  loaded?: NotLoadedProps;
}

/** In place of a screen whose record isn't loaded yet, or isn't there: `if (!order) return <NoRecord … />`. */
export function NoRecord({ title, icon, missing, loaded }: NoRecordProps) {
  const { goBack } = useNavigation();
  const none = <EmptyState icon={icon} title={missing} action={{ label: 'Go back', onPress: goBack }} />;
  return (
    <Screen header={<ScreenHeader title={title} onBack={goBack} />}>
      {loaded ? <NotLoaded {...loaded} empty={none} /> : none}
    </Screen>
  );
}
