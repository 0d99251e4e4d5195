import { TRIAGE_COLORS, TRIAGE_LABELS, triageLevelOf } from '@/api/charts/rules/triage';
import { initialsOf } from '@/lib/text/initials';

import { Column, Disc } from '../basics/Box';
import { Text } from '../basics/Text';
import { inkOnTriage } from './triageInk';

interface PatientDiscProps {
  name: string;
  triageLevel: string | null;
  /** The patient's care has ended, so the triage level no longer matters. */
  isCompleted?: boolean;
}

const SIZE = 52;

/** How urgent a patient is, seen from afar: as a color, and in a word for who can't tell the colors apart. */
export function PatientDisc({ name, triageLevel, isCompleted = false }: PatientDiscProps) {
  const level = isCompleted ? null : triageLevelOf(triageLevel);
  return (
    <Column
      align="center"
      gap={2}
      // The disc can't be focused by itself, or screen readers would leave it out when they read the row around it.
      role="img"
      aria-label={level ? `Triage ${TRIAGE_LABELS[level]}` : isCompleted ? 'Completed' : 'No triage'}
      style={{ minWidth: SIZE + 4 }}
    >
      <Disc size={SIZE} background={level ? TRIAGE_COLORS[level] : 'hover'}>
        <Text
          size="title"
          weight="bold"
          color={level ? inkOnTriage(level) : 'textPrimary'}
          allowFontScaling={false}
        >
          {initialsOf(name || 'U')}
        </Text>
      </Disc>
      {level && (
        <Text size="caption" weight="bold" capitals maxFontSizeMultiplier={1.3}>
          {TRIAGE_LABELS[level]}
        </Text>
      )}
    </Column>
  );
}
