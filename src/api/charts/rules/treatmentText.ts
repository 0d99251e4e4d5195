import type { TreatmentFields } from '../treatments';

/** What was done, in one line: "Morphine 4 mg via IV". Empty for a treatment without details. */
export function treatmentDetails(treatment: Partial<TreatmentFields>): string {
  const { medName, medDose, medDoseUnit, medRoute, ivGauge, ivSite, oxygenLpm, oxygenDevice } = treatment;
  const { sutureCount, sutureLocation, otcName, otcDose } = treatment;
  return [
    medName,
    medDose && [medDose, medDoseUnit].filter(Boolean).join(' '),
    medRoute && `via ${medRoute}`,
    ivGauge && `${ivGauge} gauge`,
    ivSite && `— ${ivSite}`,
    oxygenLpm && `${oxygenLpm} LPM`,
    oxygenDevice && `via ${oxygenDevice}`,
    sutureCount && `${sutureCount} sutures`,
    sutureLocation && `— ${sutureLocation}`,
    otcName,
    otcDose,
  ]
    .filter(Boolean)
    .join(' ');
}
