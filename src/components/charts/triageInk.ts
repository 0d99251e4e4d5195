import { TRIAGE_COLORS, type TriageLevel } from '@/api/charts/rules/triage';
import { contrastBetween } from '@/theme/ink';
import { colors } from '@/theme/tokens';

/** What large, bold letters need to be read in the sun. */
const ENOUGH = 3;

/** For letters on a level's own colour: white, or black where white would be lost. */
export function inkOnTriage(level: TriageLevel): '#000000' | typeof colors.white {
  return contrastBetween(TRIAGE_COLORS[level], colors.white) < ENOUGH ? '#000000' : colors.white;
}
