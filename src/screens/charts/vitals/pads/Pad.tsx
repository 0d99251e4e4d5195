import type { ReactNode } from 'react';
import { useWindowDimensions, View } from 'react-native';

import { getAgeGroup, type VitalFormParams } from '@/api/charts/rules/vitalSigns';
import { Column, Row } from '@/components/basics/Box';
import { Button } from '@/components/basics/Button';
import { FRAME_WIDTHS } from '@/components/screen/frameWidths';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { useSessionLock } from '@/contexts/session/SessionLockProvider';

import type { VitalTile } from '../vitalTiles';
import { useAreKeysBeside } from './useAreKeysBeside';
import { usePad } from './usePad';

/** "Done" and "Next: ETCO₂" fit into these widths in one line. With large text, the buttons wrap. */
const DONE_WIDTH = 64;
const NEXT_WIDTH = 105;

interface PadProps {
  title: string;
  tile: VitalTile['key'];
  /** The patient's age, for values that are graded by it. */
  age?: number;
  /** What the pad holds, for the form. */
  texts: VitalFormParams;
  /** The value, large, and what it means. */
  children: ReactNode;
  keypad: ReactNode;
  /** What is chosen besides the number. */
  choices?: ReactNode;
}

/** The frame of a screen that takes one vital sign. */
export function Pad({ title, tile, age, texts, children, keypad, choices }: PadProps) {
  const { next, openNext, close } = usePad(tile, texts);
  const { fontScale } = useWindowDimensions();
  const areKeysBeside = useAreKeysBeside();
  // The keypad takes whatever is typed on a computer, also what is meant for the lock.
  const keys = useSessionLock().isLocked ? null : keypad;
  return (
    <Screen
      maxWidth={areKeysBeside ? FRAME_WIDTHS.text : FRAME_WIDTHS.narrow}
      header={
        <ScreenHeader
          title={title}
          subtitle={age === undefined ? undefined : getAgeGroup(age).label}
          onBack={close}
        />
      }
      footer={
        <Row wrap gap="sm" align="stretch">
          <View style={{ flexGrow: 1, flexBasis: DONE_WIDTH * fontScale }}>
            <Button kind={next ? 'secondary' : 'primary'} label="Done" onPress={close} />
          </View>
          {next && (
            <View style={{ flexGrow: 2, flexBasis: NEXT_WIDTH * fontScale }}>
              <Button
                label={`Next: ${next.short}`}
                accessibilityLabel={`Next: ${next.label}`}
                onPress={openNext}
              />
            </View>
          )}
        </Row>
      }
    >
      {areKeysBeside ? (
        <Row gap="lg" align="start">
          <Column fill gap="sm">
            {children}
            {choices}
          </Column>
          <View style={{ flex: 1 }}>{keys}</View>
        </Row>
      ) : (
        <>
          <Column fill gap="sm" justify="center">
            {children}
          </Column>
          {keys}
          {choices}
        </>
      )}
    </Screen>
  );
}
