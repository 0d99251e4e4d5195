import type { ShiftStatusDisplay } from '@/api/scheduling/shifts/shiftStatus';
import { Badge } from '@/components/basics/Badge';

/** The status of a shift, as schedulers see it. */
export const StatusPill = ({ label, fg }: ShiftStatusDisplay) => <Badge label={label} tone={fg} />;
