import { normalizeStatus, statusColor } from '@/api/uniforms/status';
import { Badge } from '@/components/basics/Badge';

/** How an order, or one of its lines, stands. */
export function StatusBadge({ status }: { status: string }) {
  return <Badge label={normalizeStatus(status)} tone={statusColor(status)} />;
}
