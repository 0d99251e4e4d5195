import { TRIAGE_COLORS, type TriageLevel } from '@/api/charts/rules/triage';
import { inkOn } from '@/theme/ink';
import { colors } from '@/theme/tokens';

/** The color for letters on the color of a triage level. */
export const inkOnTriage = (level: TriageLevel) => inkOn(TRIAGE_COLORS[level], colors.white);
