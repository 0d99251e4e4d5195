import type { DispositionEntry } from '@/api/charts/rules/closeOut';
import type { ChartSignature } from '@/api/charts/signatures';
import type { Zone } from '@/lib/time/zoneTime';

/** What the form of a disposition gets. It writes nothing itself. */
export interface DispositionFormProps {
  entry: DispositionEntry;
  change: (changes: Partial<DispositionEntry>) => void;
  signatures: ChartSignature[];
  eventTimeZone: Zone;
  now: number;
  /** False only for a first refusal soon after the intake, which is now. */
  asksForTime: boolean;
  /** Back to the chart, without saving. */
  onNavigateToActions: () => void;
}
