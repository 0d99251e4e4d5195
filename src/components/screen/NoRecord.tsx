import { useNavigation } from '@react-navigation/native';

import type { IconName } from '../basics/Icon';
import { EmptyState } from '../states/EmptyState';
import { NotLoaded, type NotLoadedProps } from '../states/NotLoaded';
import { Screen } from './Screen';
import { ScreenHeader } from './ScreenHeader';

interface NoRecordProps {
  title: string;
  icon: IconName;
  /** What to say once it is known that there is no such record. */
  missing: string;
  /**
   * What `useLoaded` returns, with the texts for a failure. Leave it out if it is already known that there is no such
   * record.
   */
  loaded?: NotLoadedProps;
}

/** Takes the place of a screen whose record isn't loaded yet, or doesn't exist: `if (!order) return <NoRecord … />`. */
export function NoRecord({ title, icon, missing, loaded }: NoRecordProps) {
  const { goBack } = useNavigation();
  const none = <EmptyState icon={icon} title={missing} action={{ label: 'Go back', onPress: goBack }} />;
  return (
    <Screen header={<ScreenHeader title={title} onBack={goBack} />}>
      {loaded ? <NotLoaded {...loaded} empty={none} /> : none}
    </Screen>
  );
}
