/*
 * Tells the crew how the guardian's consent for a minor stands and opens it on a tap. The latest
 * consent is loaded for minors only. The rules then decide from the chart and its treatments
 * whether a consent is required, and that together with the latest answer gives the label, icon
 * and tone. Apart from what is drawn, a completed answer is marked as seen as soon as it has
 * loaded.
 */
import { useNavigation } from '@react-navigation/native';
import { useEffect } from 'react';

import { latestGuardianAuth } from '@/api/charts/guardians';
import { evaluateGuardianRequirement } from '@/api/charts/rules/guardianRequirement';
import {
  deriveGuardianAuthState,
  guardianToneColor,
  markGuardianApprovalSeen,
} from '@/api/charts/rules/guardianState';
import { Row } from '@/components/basics/Box';
import { Icon } from '@/components/basics/Icon';
import { Text } from '@/components/basics/Text';
import { Touchable } from '@/components/basics/Touchable';
import { useStatusInk } from '@/components/basics/useColor';
import { useChart } from '@/contexts/charts/ChartProvider';
import { useLoaded } from '@/contexts/data/useLoaded';
import { useAppSettings } from '@/theme/AppSettings';
import { inkOn } from '@/theme/ink';
import { tint } from '@/theme/tint';
import { radii, spacing } from '@/theme/tokens';

/** The state of the guardian's consent for a minor. A tap opens the consent, even on a completed chart. */
export function GuardianBanner({ isPinned = false }: { isPinned?: boolean }) {
  const { navigate } = useNavigation();
  const { theme } = useAppSettings();
  const { chart, treatments } = useChart();
  const { data: latest, failed } = useLoaded(chart?.minor ? latestGuardianAuth(chart.id) : null);
  useSeenApproval(chart?.id, latest);

  // A failed load counts as known too. With no answer at hand the state is then derived from null,
  // so the banner shows up instead of staying hidden.
  const isKnown = latest !== undefined || failed;
  // The chart may still be null, since the hooks have to run before the early return. The
  // fallbacks stand in for it until then, and nothing is drawn from them.
  const { required } = evaluateGuardianRequirement({
    minor: chart?.minor ?? false,
    isFastTrack: chart?.isFastTrack,
    isAlert: chart?.isAlert ?? null,
    chiefComplaint: chart?.chiefComplaint ?? null,
    treatments,
  });
  const state = isKnown ? deriveGuardianAuthState(required, latest ?? null) : null;
  // The theme's color is only a filler while there is no state, because `useStatusInk` has to be
  // called on each render.
  const color = state ? guardianToneColor(state.tone, theme) : theme.primary;
  const toneInk = useStatusInk(color);
  // A required consent that is still missing must not be overlooked.
  const isUrgent = state?.tone === 'required';
  // An urgent banner is filled with the full color, so its text needs an ink that can be read on
  // that color. Otherwise the background is just a tint, and the tone's own ink is used.
  const ink = isUrgent ? inkOn(color, theme.primaryContrast) : toneInk;
  if (!chart?.minor || !state) return null;
  return (
    <Touchable
      onPress={() => navigate('GuardianAuth', { chartId: chart.id, patientName: chart.patientRecord })}
      style={{
        minHeight: 60,
        paddingHorizontal: spacing.md,
        paddingVertical: spacing.sm,
        borderColor: color,
        backgroundColor: isUrgent ? color : tint(color, '20'),
        ...(isPinned ? { borderBottomWidth: 2 } : { borderWidth: 2, borderRadius: radii.md }),
      }}
    >
      <Row gap={12}>
        <Icon name={state.icon} size={28} color={ink} />
        <Text fill size="action" weight="bold" color={ink}>
          {state.label}
        </Text>
        <Icon name="chevron-forward" color={ink} />
      </Row>
    </Touchable>
  );
}

/**
 * The part of a consent that decides whether there is an answer to mark as seen.
 */
interface Answer {
  status: string;
  completedAt: string | null;
}

/** The patient list no longer points out a consent that the user has seen here. */
function useSeenApproval(chartId: string | undefined, latest: Answer | null | undefined) {
  const isAnswered = latest?.status === 'completed';
  const completedAt = latest?.completedAt ?? null;
  // The effect depends on plain values rather than on `latest` itself. A reload that brings a new
  // object with the same answer doesn't mark it again, while a new completion time does.
  useEffect(() => {
    // Nothing waits for this, and the banner doesn't depend on its outcome.
    if (chartId && isAnswered) void markGuardianApprovalSeen(chartId, completedAt);
  }, [chartId, isAnswered, completedAt]);
}
