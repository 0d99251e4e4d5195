import { normalizeStatus, statusColor } from '@/api/uniforms/status';
import { Badge } from '@/components/basics/Badge';

/** The status of an order or of one of its items. */
export function StatusBadge({ status }: { status: string }) {
  return <Badge label={normalizeStatus(status)} tone={statusColor(status)} />;
}
