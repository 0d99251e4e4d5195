import type { ShiftStatusDisplay } from '@/api/scheduling/shifts/shiftStatus';
import { Badge } from '@/components/basics/Badge';

/** Where a shift stands, as schedulers see it. */
export const StatusPill = ({ label, fg }: ShiftStatusDisplay) => <Badge label={label} tone={fg} />;
