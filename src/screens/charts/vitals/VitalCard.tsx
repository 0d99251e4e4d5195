/*
 * Shows a stored set of vital signs as a card. The set is first turned into texts of the same
 * shape as the form's, and from these and the age come both the grade of the whole set and the
 * color of each value. cellsOf puts the values in a fixed order, the card drops cells that have
 * nothing to show, and MiniVitalTile draws the others.
 */
import { useWindowDimensions } from 'react-native';

import {
  getSetDisplay,
  getTileColor,
  SEVERITY_COLORS,
  type Age,
  type VitalFormParams,
} from '@/api/charts/rules/vitalSigns';
import type { Vital } from '@/api/charts/vitals';
import { Column, Row } from '@/components/basics/Box';
import { Text } from '@/components/basics/Text';
import { Touchable } from '@/components/basics/Touchable';
import { useColor, useStatusInk } from '@/components/basics/useColor';
import { tint } from '@/theme/tint';
import { radii, spacing } from '@/theme/tokens';

import { EntryState } from '../entry/EntryState';
import { useMomentOf } from '../entry/useMomentOf';
import { SeverityBadge } from './pads/SeverityBadge';
import { breathingInWords, pressureText } from './vitalTiles';
import { textsOf } from './vitalTexts';

interface VitalCardProps {
  vital: Vital;
  age: Age;
  /** None on a completed chart. */
  onPress?: () => void;
}

/** One set of vital signs, in the color of its worst value. */
export function VitalCard({ vital, age, onPress }: VitalCardProps) {
  const momentOf = useMomentOf();
  const texts = textsOf(vital);
  const display = getSetDisplay(texts, age);
  // Null for a set without a grade or with a normal one. The card then has a thin plain border and
  // no badge.
  const flag = display && display.color !== SEVERITY_COLORS.normal ? display : null;
  const plainLine = useColor('cardBorder');
  const backgroundColor = useColor('card');
  // Without onPress the card is disabled and loses its button role. The disabledOpacity of 1 keeps
  // it from fading, so it stays as readable as before.
  return (
    <Touchable
      accessibilityRole={onPress ? 'button' : 'none'}
      disabled={!onPress}
      disabledOpacity={1}
      onPress={onPress}
      style={{
        padding: spacing.md,
        gap: 12,
        borderRadius: radii.md,
        borderWidth: flag ? 2 : 1,
        borderColor: flag ? tint(flag.color, '60') : plainLine,
        backgroundColor,
      }}
    >
      <Row wrap gap="sm" justify="between">
        <Text shrink size="heading" weight="bold">
          {momentOf(vital.recordedAt)}
        </Text>
        {flag && <SeverityBadge outlined {...flag} />}
      </Row>
      <Row wrap align="start" style={{ rowGap: 12 }}>
        {cellsOf(vital, texts)
          .filter(({ value, addition, details }) => value || addition || details)
          .map((cell) => (
            <MiniVitalTile
              key={cell.label}
              {...cell}
              color={cell.tile && getTileColor(cell.tile, texts, age)}
            />
          ))}
      </Row>
      <EntryState record={vital} />
      {vital.notes ? (
        <Text color="textSecondary" style={{ fontStyle: 'italic' }}>
          {vital.notes}
        </Text>
      ) : null}
    </Touchable>
  );
}

interface Cell {
  /** The key of the vital sign by which the value is graded. */
  tile?: string;
  label: string;
  /**
   * Undefined if it wasn't measured. The cell still shows if it has an addition or details: a
   * rhythm without a rate stands alone, and the unit is left out.
   */
  value: string | undefined;
  /** Stands beside the value, smaller. */
  addition?: string;
  unit: string;
  details?: string;
}

/**
 * ETCO₂ has no tile key, so it isn't graded and keeps the plain text color.
 */
function cellsOf(vital: Vital, texts: VitalFormParams): Cell[] {
  return [
    { tile: 'bp', label: 'BP', value: pressureText(texts._systolic, texts._diastolic), unit: 'mmHg' },
    {
      tile: 'hr',
      label: 'HR',
      value: texts._heartRate,
      addition: texts._hrRhythm,
      unit: 'bpm',
      details: vital.hrQuality ?? '',
    },
    {
      tile: 'resp',
      label: 'RR',
      value: texts._respRate,
      unit: '/min',
      details: breathingInWords(vital.respQuality, vital.respEffort),
    },
    { tile: 'spo2', label: 'SpO₂', value: texts._spo2, unit: '%' },
    { tile: 'temp', label: 'Temp', value: texts._temperature, unit: '°F' },
    { tile: 'bgl', label: 'BGL', value: texts._bloodGlucose, unit: 'mg/dL' },
    { label: 'ETCO₂', value: texts._etco2, unit: 'mmHg' },
  ];
}

/** "188/110" fits into this width, and three cells fit side by side on a small phone. */
const CELL_WIDTH = 92;

function MiniVitalTile({ label, value, addition, unit, details, color }: Cell & { color?: string | null }) {
  // The least width grows with the user's font size: at a scale of 1.5 it is 92 × 1.5 = 138, so
  // fewer cells fit in a row and the rest wrap.
  const { fontScale } = useWindowDimensions();
  // A hook has to run on every render, so a cell without a color passes a gray. The ink made from
  // it isn't used.
  const ink = useStatusInk(color ?? '#888888');
  return (
    <Column style={{ flexBasis: '33%', minWidth: CELL_WIDTH * fontScale, paddingRight: spacing.sm }}>
      <Text size="caption" color="textMuted" capitals>
        {label}
      </Text>
      <Text size="title" weight="bold" color={color ? ink : 'textPrimary'}>
        {value}
        {addition && (
          <Text size="label" weight="medium" color={color ? ink : 'textPrimary'}>
            {value ? ` ${addition}` : addition}
          </Text>
        )}
      </Text>
      <Text size="caption" color="textMuted">
        {[value && unit, details].filter(Boolean).join(' · ')}
      </Text>
    </Column>
  );
}
