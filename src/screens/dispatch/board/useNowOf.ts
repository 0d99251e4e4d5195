import type { CadUnitRow } from '@/api/dispatch/board';
import { useNow } from '@/lib/time/useNow';

/** The present time, each minute anew, and never before what the unit has last done. */
export const useNowOf = ({ updated_at: updatedAt }: CadUnitRow) => Math.max(useNow(), Date.parse(updatedAt));
