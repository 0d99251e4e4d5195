/*
 * Lets the crew set a patient's triage level. Most levels are saved at once, but those in
 * `PROTOCOLS` ask first and then also open a wizard.
 */
import { useNavigation } from '@react-navigation/native';

import type { NativeChart } from '@/api/charts/chart';
import { TRIAGE_LABELS, TRIAGE_LEVELS, type TriageLevel } from '@/api/charts/rules/triage';
import { TriageChoice } from '@/components/charts/TriageChoice';
import { askFirst } from '@/services/ask';

import { useChartColumn } from './useChartColumn';
import { useIsLocked } from './useIsLocked';
import { RecordCard } from './RecordCard';

/** Levels for patients whose care follows a protocol of its own. */
const PROTOCOLS = {
  blue: { name: 'Code Freeze', route: 'CodeFreezeWizard' },
  purple: { name: 'Code Purple', route: 'CodePurpleWizard' },
} as const;

export function TriageCard({ chart }: { chart: NativeChart }) {
  const { navigate } = useNavigation();
  const isLocked = useIsLocked();
  const [current, setLevel] = useChartColumn(
    'triage_level',
    chart.triageLevel,
    'Could not change the triage level',
  );

  function choose(level: TriageLevel) {
    // Besides saving the plain levels, this check narrows the type so that `level` can index
    // `PROTOCOLS`. A level added there has to be added here too, or it would be saved without its
    // question.
    if (level !== 'blue' && level !== 'purple') return setLevel(level);
    const { name, route } = PROTOCOLS[level];
    askFirst(`Open ${name}?`, `Setting triage to ${TRIAGE_LABELS[level]} will open the ${name} protocol.`, {
      yes: 'Continue',
      // Runs only after "Continue", so backing out leaves the level as it was. For `blue` it saves
      // the level and opens `CodeFreezeWizard`. The navigation doesn't wait for the save, which
      // goes on behind the wizard.
      then() {
        setLevel(level);
        navigate(route, { chartId: chart.id });
      },
    });
  }

  return (
    <RecordCard title="Triage Level">
      <TriageChoice levels={TRIAGE_LEVELS} value={current} disabled={isLocked} onChoose={choose} />
    </RecordCard>
  );
}
