/*
 * Draws a priority as a filled badge, red for 1 and orange otherwise, or nothing for null.
 */
import { Badge } from '@/components/basics/Badge';
import { colors } from '@/theme/tokens';

const URGENT = 1;

/** Such as "P1". */
export function PriorityBadge({ priority }: { priority: number | null }) {
  if (priority === null) return null;
  return <Badge isFilled label={`P${priority}`} tone={priority === URGENT ? colors.hvRed : '#FF9500'} />;
}
