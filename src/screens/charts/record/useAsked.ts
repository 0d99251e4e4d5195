import { useNavigation, useRoute, type RouteProp } from '@react-navigation/native';
import { useEffect, useEffectEvent } from 'react';

import type { ChartRoutes } from '../routes';

type Params = ChartRoutes['ChartDetail'];

/** A notification may ask for a tab, or a conversation, of a chart that is open already. */
export function useAsked<Name extends 'initialTab' | 'conversation'>(
  name: Name,
  open: (asked: NonNullable<Params[Name]>) => void,
): void {
  const asked = useRoute<RouteProp<ChartRoutes, 'ChartDetail'>>().params[name];
  const navigation = useNavigation();
  const take = useEffectEvent((wanted: NonNullable<Params[Name]>) => {
    open(wanted);
    navigation.setParams({ [name]: undefined });
  });
  useEffect(() => {
    if (asked) take(asked);
  }, [asked]);
}
