import { CommonActions } from '@react-navigation/native';
import { useEffect, useState } from 'react';

import type { VitalFormParams } from '@/api/charts/rules/vitalSigns';
import type { ScreenProps } from '@/lib/navigation/routes';
import { createStore, useStore } from '@/lib/state/store';

import type { PadRoutes } from '../routes';
import { textsFrom, VITAL_TILES } from '../vitalTiles';
import { afterAct, opened, type Act } from './held';

/** How long after the last key the form gets the values. This must be soon, since the form keeps the draft. */
const PAUSE_MS = 250;

type PadProps = ScreenProps<PadRoutes, keyof PadRoutes>;

/** What the pad holds, and how to change it. The form below gets what is entered, whichever way the pad is left. */
export function usePad(props: PadProps) {
  const [pad] = useState(() => openPad(props));
  const held = useStore(pad);
  useEffect(() => {
    const pause = setTimeout(pad.handOver, PAUSE_MS);
    return () => clearTimeout(pause);
  }, [pad, held.entered]);
  useEffect(() => pad.handOver, [pad]);
  return { held, act: pad.act };
}

/**
 * A store, since it changes at once and not when React draws: on a busy phone, the last key and the tap that closes the pad
 * come together.
 */
function openPad({ navigation, route: { key, name, params } }: PadProps) {
  const { routes } = navigation.getState();
  const form = routes[routes.findIndex((route) => route.key === key) - 1];
  const tile = VITAL_TILES.find(({ route }) => route === name)!;
  const { current, change, subscribe } = createStore(
    opened(tile, { ...textsFrom(tile, params), ...(form?.params as VitalFormParams) }),
  );
  let handedOver = current().entered;

  function handOver() {
    const state = navigation.getState();
    const { entered } = current();
    const isOpen = state.routes.some((route) => route.key === form?.key);
    if (!form || !isOpen || handedOver === entered) return;
    handedOver = entered;
    navigation.dispatch({ ...CommonActions.setParams(entered), source: form.key, target: state.key });
  }
  function act(what: Act) {
    const held = current();
    const after = afterAct(held, what);
    if (after === held) return;
    change(after);
    if (!after.isDone) return;
    handOver();
    navigation.goBack();
  }
  return { current, subscribe, handOver, act };
}
