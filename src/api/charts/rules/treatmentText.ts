import type { TreatmentFields } from '../treatments';

/** A number and its unit stay on one line. */
const NO_BREAK = '\u00a0';

/** What was done, in one line: "Morphine 4 mg via IV". Empty for a treatment without details. */
export function treatmentDetails(treatment: Partial<TreatmentFields>): string {
  const { medName, medDose, medDoseUnit, medRoute, ivGauge, ivSite, oxygenLpm, oxygenDevice } = treatment;
  const { sutureCount, sutureLocation, otcName, otcDose } = treatment;
  return [
    medName,
    medDose && [medDose, medDoseUnit].filter(Boolean).join(NO_BREAK),
    medRoute && `via ${medRoute}`,
    ivGauge && `${ivGauge} gauge`,
    ivSite && `— ${ivSite}`,
    oxygenLpm && `${oxygenLpm}${NO_BREAK}LPM`,
    oxygenDevice && `via ${oxygenDevice}`,
    sutureCount && `${sutureCount} sutures`,
    sutureLocation && `— ${sutureLocation}`,
    otcName,
    otcDose,
  ]
    .filter(Boolean)
    .join(' ');
}
