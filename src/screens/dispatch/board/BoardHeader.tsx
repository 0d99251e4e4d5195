/*
 * Draws the header that the board and the event chooser share, and the plus button that opens a
 * form for a new record. The header keeps no state: it reports its height through a callback, and
 * the screens turn that height into padding so that their content starts below it.
 */
import type { ReactNode } from 'react';
import { View } from 'react-native';

import { Column, Row } from '@/components/basics/Box';
import { Icon } from '@/components/basics/Icon';
import { IconButton } from '@/components/basics/IconButton';
import { Text } from '@/components/basics/Text';
import { Touchable } from '@/components/basics/Touchable';
import { useIsTight } from '@/components/basics/useTextRoom';
import { StickyHeader } from '@/components/screen/StickyHeader';
import { OldDataLine } from '@/components/states/OldDataLine';
import { colors } from '@/theme/tokens';

interface BoardHeaderProps {
  title: string;
  subtitle?: string;
  oldSince?: Date | null;
  onBack: () => void;
  /**
   * The screens keep this height in state and add the height of the fade to it, so it has to be
   * reported again whenever the header grows or shrinks.
   */
  onHeightChange: (height: number) => void;
  /** Beside the title. */
  action?: ReactNode;
  /** Below the title. */
  children?: ReactNode;
}

/**
 * The negative margins around the line about old data cancel the header's own padding of 8 on the
 * left and 16 on the right, so the two pairs have to change together.
 */
export function BoardHeader({
  title,
  subtitle,
  oldSince,
  onBack,
  onHeightChange,
  action,
  children,
}: BoardHeaderProps) {
  return (
    <StickyHeader onHeightChange={onHeightChange} style={{ paddingLeft: 8, paddingRight: 16 }}>
      <Row gap="xs">
        <Touchable accessibilityLabel="Go back" onPress={onBack} style={{ width: 48, alignItems: 'center' }}>
          <Icon name="chevron-back" size={28} color="primary" />
        </Touchable>
        <Column fill style={{ minWidth: 0 }}>
          <Text
            size="title"
            weight="bold"
            heading={1}
            numberOfLines={useIsTight() ? 2 : 1}
            maxFontSizeMultiplier={1.5}
          >
            {title}
          </Text>
          {subtitle && (
            <Text size="note" color="textSecondary" numberOfLines={1}>
              {subtitle}
            </Text>
          )}
        </Column>
        {action}
      </Row>
      {children}
      {/* The line about old data goes from edge to edge. */}
      <View style={{ marginLeft: -8, marginRight: -16 }}>
        <OldDataLine since={oldSince} />
      </View>
    </StickyHeader>
  );
}

/** Opens the form for one more of what a list holds, such as "Units". */
export function PlusButton({ list, onPress }: { list: string; onPress: () => void }) {
  // The label cuts the last letter off the list's name: "Units" becomes "unit", which gives
  // "Create new unit". So the name has to be a plural formed with a plain "s".
  return (
    <IconButton
      icon="add"
      label={`Create new ${list.toLowerCase().slice(0, -1)}`}
      color={colors.white}
      background={colors.hvRed}
      onPress={onPress}
    />
  );
}
