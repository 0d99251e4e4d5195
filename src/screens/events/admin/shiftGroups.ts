const OPERATIONS = 'Operations & RIDARU';
const OTHER = 'Other';
const LABELS = {
  Operations: OPERATIONS,
  Lead: OPERATIONS,
  Logistics: OPERATIONS,
  Scribe: OPERATIONS,
  RIDARU: OPERATIONS,
  EMT: 'EMT',
  Paramedic: 'Paramedic',
  RN: 'RN',
  Physician: 'Physician',
};
const ORDER = [...new Set(Object.values(LABELS)), OTHER];

export interface ShiftGroup<Shift> {
  label: string;
  shifts: Shift[];
}

/** A day's shifts by type. Within a group they keep their order. */
export function groupShiftsByType<Shift extends { shiftType: string }>(
  shifts: readonly Shift[],
): ShiftGroup<Shift>[] {
  const groups = ORDER.map((label) => ({ label, shifts: [] as Shift[] }));
  for (const shift of shifts) {
    const type = shift.shiftType.trim();
    const label = type in LABELS ? LABELS[type as keyof typeof LABELS] : OTHER;
    groups.find((group) => group.label === label)!.shifts.push(shift);
  }
  return groups.filter((group) => group.shifts.length > 0);
}
