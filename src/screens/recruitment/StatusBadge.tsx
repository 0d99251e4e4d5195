/*
 * Shows a status as a badge whose label and tone come from './looks'.
 */
import { Badge } from '@/components/basics/Badge';

import { formatStatusLabel, getStatusColors } from './looks';

export const StatusBadge = ({ status }: { status?: string | null }) => (
  <Badge label={formatStatusLabel(status)} tone={getStatusColors(status).text} />
);
