/** How a unit's code names its patient. Each id may be missing, and `incidentId` may be empty. */
export interface HandOff {
  /** The chart's legacy id. */
  chartRef?: string;
  incidentId?: string;
  /** The medical record number. */
  mrn?: string;
}

/** The text of the code that a unit shows and a tent scans. */
export function encodeHandoffQR({ chartRef, incidentId, mrn }: HandOff): string {
  return JSON.stringify({ v: 1, chart: chartRef, incident: incidentId, ...(mrn && { mrn }) });
}

/** Null if the text can't be a hand-off code. Text that doesn't begin like JSON is taken for a medical record number. */
export function parseHandoffQR(text: string | null | undefined): HandOff | null {
  const code = text?.trim();
  if (!code) return null;
  if (!code.startsWith('{')) return { mrn: code };
  let members: Record<string, unknown>;
  try {
    members = JSON.parse(code) as Record<string, unknown>;
  } catch {
    return null;
  }
  const textOf = (value: unknown) => (typeof value === 'string' ? value : undefined);
  const handOff = {
    chartRef: textOf(members.chart),
    incidentId: textOf(members.incident),
    mrn: textOf(members.mrn),
  };
  return Object.values(handOff).some(Boolean) ? handOff : null;
}
