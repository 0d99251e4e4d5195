import { useWindowDimensions, View } from 'react-native';

import { getAgeGroup, getTileDisplay, readVital } from '@/api/charts/rules/vitalSigns';
import { Column, Row } from '@/components/basics/Box';
import { Button } from '@/components/basics/Button';
import { Divider } from '@/components/basics/Divider';
import { SegmentedControl } from '@/components/fields/SegmentedControl';
import { FocusFollows } from '@/components/screen/FocusFollows';
import { FRAME_WIDTHS } from '@/components/screen/frameWidths';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { useSessionLock } from '@/contexts/session/SessionLockProvider';
import type { ScreenProps } from '@/lib/navigation/routes';
import { actedAt } from '@/services/device/strayTouches';

import type { PadRoutes } from '../routes';
import type { VitalField } from '../vitalTiles';
import { BigValue, Unit } from './BigValue';
import { nextTile, textsIn, tileOf } from './held';
import { NumericKeypad } from './NumericKeypad';
import { Pressures, Sides } from './Pressures';
import { SeverityBadge } from './SeverityBadge';
import { SeverityBar } from './SeverityBar';
import { useAreKeysBeside } from './useAreKeysBeside';
import { usePad } from './usePad';

/** "Done" and "Next: ETCO₂" fit into these widths in one line. With large text, the buttons wrap. */
const DONE_WIDTH = 64;
const NEXT_WIDTH = 105;
/** The badge's place is kept free, so that nothing moves when the first digit is typed. */
const BADGE_HEIGHT = 28;

/** Takes the vital signs, one after the other, beginning with the route's. */
export function VitalPadScreen(props: ScreenProps<PadRoutes, keyof PadRoutes>) {
  const { age } = props.route.params;
  const { held, act } = usePad(props);
  const { fontScale } = useWindowDimensions();
  const areKeysBeside = useAreKeysBeside();
  const { isLocked } = useSessionLock();

  const { field } = held;
  const texts = textsIn(held);
  const tile = tileOf(field);
  const next = nextTile(held);
  const display = getTileDisplay(tile.key, texts, age);
  const set = (name: VitalField, text: string) => act({ does: 'set', field: name, text, at: actedAt() });

  const value = (
    <>
      {tile.key === 'bp' ? (
        <>
          <Pressures texts={texts} active={field} age={age} />
          <Unit text={tile.unit} />
        </>
      ) : (
        <BigValue
          text={texts[field] ?? ''}
          color={display?.color}
          unit={tile.unit}
          isUnitBeside={tile.isUnitBeside}
          mark={tile.mark}
        />
      )}
      {tile.scale && (
        <SeverityBar
          key={field}
          name={tile.title}
          value={readVital(texts[field])}
          dotColor={display?.color ?? ''}
          onValueChange={(dragged) => set(field, String(dragged))}
          {...tile.scale}
        />
      )}
      <View style={{ minHeight: BADGE_HEIGHT }}>{display && <SeverityBadge {...display} />}</View>
      {tile.key === 'bp' && <Sides active={field} onTurn={(side) => act({ does: 'turn', field: side })} />}
    </>
  );
  // The keypad takes whatever is typed on a computer, also what is meant for the lock.
  const keys = !isLocked && (
    <NumericKeypad decimal={tile.decimal} onPress={(key) => act({ does: 'key', key })} />
  );
  const choices = tile.choices && (
    <Column gap="md">
      <Divider inset={0} />
      {tile.choices.map(({ field: name, ...choice }) => (
        <SegmentedControl
          key={name}
          value={texts[name] ?? ''}
          onChange={(option) => set(name, option)}
          {...choice}
        />
      ))}
    </Column>
  );
  return (
    <FocusFollows part={tile.key}>
      <Screen
        part={tile.key}
        maxWidth={areKeysBeside ? FRAME_WIDTHS.text : FRAME_WIDTHS.narrow}
        header={
          <ScreenHeader
            title={tile.title}
            subtitle={tile.isGradedByAge && age !== undefined ? getAgeGroup(age).label : undefined}
            onBack={() => act({ does: 'done' })}
          />
        }
        footer={
          <Row wrap gap="sm" align="stretch">
            {next && (
              <View style={{ flexGrow: 1, flexBasis: DONE_WIDTH * fontScale }}>
                <Button kind="secondary" label="Done" onPress={() => act({ does: 'done' })} />
              </View>
            )}
            {/* One button that stays: were it replaced by another, a second quick tap there would be taken for a stray one. */}
            <View style={{ flexGrow: 2, flexBasis: NEXT_WIDTH * fontScale }}>
              <Button
                label={next ? `Next: ${next.short}` : 'Done'}
                accessibilityLabel={next && `Next: ${next.label}`}
                onPress={() => act({ does: 'next', at: actedAt() })}
              />
            </View>
          </Row>
        }
      >
        {areKeysBeside ? (
          <Row gap="lg" align="start">
            <Column fill gap="sm">
              {value}
              {choices}
            </Column>
            <View style={{ flex: 1 }}>{keys}</View>
          </Row>
        ) : (
          <>
            <Column fill gap="sm" justify="center">
              {value}
            </Column>
            {keys}
            {choices}
          </>
        )}
      </Screen>
    </FocusFollows>
  );
}
