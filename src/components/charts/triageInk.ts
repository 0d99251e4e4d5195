import { TRIAGE_COLORS, type TriageLevel } from '@/api/charts/rules/triage';
import { inkOn } from '@/theme/ink';
import { colors } from '@/theme/tokens';

/** For letters on a level's own colour. */
export const inkOnTriage = (level: TriageLevel) => inkOn(TRIAGE_COLORS[level], colors.white);
