import type { CadUnitRow } from '@/api/dispatch/board';
import { useServerNow } from '@/contexts/data/useServerNow';

/** The present time, each minute anew, and never before what the unit has last done. */
export const useNowOf = ({ updated_at: updatedAt }: CadUnitRow) =>
  Math.max(useServerNow(), Date.parse(updatedAt));
