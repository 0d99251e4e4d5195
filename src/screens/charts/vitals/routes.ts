import type { NativeStackNavigationOptions } from '@react-navigation/native-stack';

import type { VitalFormParams } from '@/api/charts/rules/vitalSigns';
import type { Routes } from '@/lib/navigation/routes';

import { BGLInputScreen } from './pads/BGLInputScreen';
import { BPInputScreen } from './pads/BPInputScreen';
import { ETCO2InputScreen } from './pads/ETCO2InputScreen';
import { HRInputScreen } from './pads/HRInputScreen';
import { RespInputScreen } from './pads/RespInputScreen';
import { SpO2InputScreen } from './pads/SpO2InputScreen';
import { TempInputScreen } from './pads/TempInputScreen';
import { VitalsEntryScreen } from './VitalsEntryScreen';

type OfChart = { chartId: string };

/** The values are texts, empty or absent where there is none. */
type Pad<Values> = OfChart &
  Values & { age?: number; /** Opened from the pad before it. */ isNext?: boolean };

export type PadRoutes = {
  BPInput: Pad<{ systolic?: string; diastolic?: string }>;
  HRInput: Pad<{ value?: string; rhythm?: string; quality?: string }>;
  RespInput: Pad<{ value?: string; quality?: string; effort?: string }>;
  SpO2Input: Pad<{ value?: string }>;
  TempInput: Pad<{ value?: string }>;
  BGLInput: Pad<{ value?: string }>;
  ETCO2Input: Pad<{ value?: string }>;
};

export type VitalRoutes = PadRoutes & {
  /** Edits a set of vitals that is given as JSON, or adds one. The pads hand over what is typed. */
  AddVital: OfChart & { existingVital?: string } & VitalFormParams;
};

/** The next pad opens without an animation, since the user types on at once. */
const pad = {
  options: ({ route }: { route: { params: { isNext?: boolean } } }): NativeStackNavigationOptions =>
    route.params.isNext ? { animation: 'none' } : {},
};

export const vitalRoutes: Routes<VitalRoutes> = {
  AddVital: { getComponent: () => VitalsEntryScreen },
  BPInput: { getComponent: () => BPInputScreen, ...pad },
  HRInput: { getComponent: () => HRInputScreen, ...pad },
  RespInput: { getComponent: () => RespInputScreen, ...pad },
  SpO2Input: { getComponent: () => SpO2InputScreen, ...pad },
  TempInput: { getComponent: () => TempInputScreen, ...pad },
  BGLInput: { getComponent: () => BGLInputScreen, ...pad },
  ETCO2Input: { getComponent: () => ETCO2InputScreen, ...pad },
};
