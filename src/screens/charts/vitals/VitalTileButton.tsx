/*
 * Draws one tile of the form for vital signs and holds no state of its own. The tile object reads
 * its value and details out of the texts of the whole set, the grade color follows from its key,
 * these texts and the age, and the tap is left to the parent.
 */
import { getTileColor, type VitalFormParams } from '@/api/charts/rules/vitalSigns';
import { Row } from '@/components/basics/Box';
import { Text } from '@/components/basics/Text';
import { Touchable } from '@/components/basics/Touchable';
import { useColor, useStatusInk } from '@/components/basics/useColor';
import { radii } from '@/theme/tokens';

import type { VitalTile } from './vitalTiles';

interface VitalTileButtonProps {
  tile: VitalTile;
  texts: VitalFormParams;
  age: number | undefined;
  onPress: () => void;
}

/** One vital sign of the set; a tap opens its keypad. */
export function VitalTileButton({ tile, texts, age, onPress }: VitalTileButtonProps) {
  const value = tile.getValue(texts);
  const details = tile.getDetails?.(texts);
  const color = getTileColor(tile.key, texts, age);
  // The hook can't be skipped, so gray stands in for a missing color. The ink is used only if
  // there is both a value and a color.
  const ink = useStatusInk(color ?? '#888888');
  const line = useColor('cardBorder');
  const backgroundColor = useColor('card');
  // Screen readers hear "no value" where the screen shows a dash.
  return (
    <Touchable
      accessibilityLabel={[tile.label, value || 'no value', details].filter(Boolean).join(', ')}
      onPress={onPress}
      style={{
        minHeight: 104,
        padding: 12,
        gap: 4,
        justifyContent: 'flex-start',
        borderRadius: radii.md,
        borderWidth: 1,
        borderColor: color ?? line,
        backgroundColor,
      }}
    >
      <Row gap="sm" align="start">
        <tile.icon size={22} />
        <Text fill weight="medium" color="textSecondary">
          {tile.label}
        </Text>
      </Row>
      <Text size="hero" weight="bold" color={!value ? 'textMuted' : color ? ink : 'textPrimary'}>
        {value || '—'}
      </Text>
      {details ? (
        <Text size="note" color="textSecondary">
          {details}
        </Text>
      ) : null}
    </Touchable>
  );
}
