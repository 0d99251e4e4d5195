import type { VitalFormParams } from '@/api/charts/rules/vitalSigns';
import type { Routes } from '@/lib/navigation/routes';

import { VitalPadScreen } from './pads/VitalPadScreen';
import { VitalsEntryScreen } from './VitalsEntryScreen';

type OfChart = { chartId: string };

/** The values are texts, empty or absent where there is none. */
type Pad<Values> = OfChart & Values & { age?: number };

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
  /** Edits a set of vitals that is given as JSON, or adds one. The pad hands over what is typed. */
  AddVital: OfChart & { existingVital?: string } & VitalFormParams;
};

/** The pad takes all vital signs. Each of its routes begins with another one. */
const pad = { getComponent: () => VitalPadScreen };

export const vitalRoutes: Routes<VitalRoutes> = {
  AddVital: { getComponent: () => VitalsEntryScreen },
  BPInput: pad,
  HRInput: pad,
  RespInput: pad,
  SpO2Input: pad,
  TempInput: pad,
  BGLInput: pad,
  ETCO2Input: pad,
};
