import {
  CommonActions,
  StackActions,
  useNavigation,
  useRoute,
  type RouteProp,
} from '@react-navigation/native';
import { useEffect, useEffectEvent, useRef, useState } from 'react';

import type { VitalFormParams } from '@/api/charts/rules/vitalSigns';
import { useAfterTyping } from '@/lib/state/useAfterTyping';
import { settleTaps } from '@/services/device/strayTouches';

import type { PadRoutes } from '../routes';
import { VITAL_TILES, type VitalTile } from '../vitalTiles';

/** How long after the last key the form gets the values. This must be soon, since the form keeps the draft. */
const PAUSE_MS = 250;

interface Pad {
  /** The next vital sign that has no value yet. */
  next: VitalTile | undefined;
  openNext: () => void;
  close: () => void;
}

/** Hands what a pad holds to the form below it, whichever way the pad is left, and leads on to the next pad. */
export function usePad(tile: string, texts: VitalFormParams): Pad {
  const navigation = useNavigation();
  const { key, params } = useRoute<RouteProp<PadRoutes, keyof PadRoutes>>();
  const [form] = useState(() => {
    const routes = navigation.getState()?.routes ?? [];
    return routes[routes.findIndex((route) => route.key === key) - 1];
  });
  const set: VitalFormParams = form?.params ?? {};
  const later = VITAL_TILES.slice(VITAL_TILES.findIndex((other) => other.key === tile) + 1);
  const next = form && later.find(({ getValue }) => !getValue(set));

  const written = JSON.stringify(texts);
  const handedOver = useRef(written);
  function handOver() {
    const state = navigation.getState();
    const isOpen = state?.routes.some((route) => route.key === form?.key);
    if (!form || !state || !isOpen || handedOver.current === written) return;
    handedOver.current = written;
    navigation.dispatch({ ...CommonActions.setParams(texts), source: form.key, target: state.key });
  }
  const handOverLater = useEffectEvent(handOver);
  useEffect(() => {
    const pause = setTimeout(() => handOverLater(), PAUSE_MS);
    return () => clearTimeout(pause);
  }, [written]);
  useEffect(() => () => handOverLater(), []);

  const openNext = useAfterTyping(() => {
    if (!next) return;
    handOver();
    const { chartId, age } = params;
    const nextParams = { chartId, age, isNext: true, ...next.getRouteParams(set) };
    navigation.dispatch(StackActions.replace(next.route, nextParams));
  });
  const close = useAfterTyping(() => {
    handOver();
    navigation.goBack();
  });
  return { next, openNext: withSettledTaps(openNext), close: withSettledTaps(close) };
}

/** Otherwise the pad on a busy tablet would still take digits that are meant for the next one. */
const withSettledTaps = (leave: () => Promise<void>) => () => {
  settleTaps('goes');
  void leave();
};
