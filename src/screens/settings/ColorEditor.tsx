/*
 * Edits the stored colors of either theme mode, grouped into cards that fold. `ColorEditor` holds
 * the mode being edited and passes it to each `CategoryCard`, which reads that mode's colors from
 * the app settings and writes changes back under the same mode. The edited mode is separate from
 * the one that shows, so picking a tab doesn't change the app's look.
 */
import { useState } from 'react';

import { Column, Row } from '@/components/basics/Box';
import { Divider } from '@/components/basics/Divider';
import { Icon, type IconName } from '@/components/basics/Icon';
import { Text } from '@/components/basics/Text';
import { Touchable } from '@/components/basics/Touchable';
import { useColor } from '@/components/basics/useColor';
import { useAppSettings, type ThemeMode } from '@/theme/AppSettings';
import { COLOR_CATEGORIES, COLOR_VARIABLES, radii, spacing } from '@/theme/tokens';

import { ColorPickerRow } from './ColorPickerRow';
import { EditorCard } from './EditorCard';

/**
 * Derived from the token list, so the type follows when a category's fields change there.
 */
type Category = (typeof COLOR_CATEGORIES)[number];

/** Changes the colors of the light and the dark mode. The user can also edit the mode that doesn't show at the moment. */
export function ColorEditor() {
  const { themeMode } = useAppSettings();
  // The theme that shows is only the starting point. If it changes while the editor is open, the
  // edited mode stays where it is.
  const [mode, setMode] = useState(themeMode);
  return (
    <>
      <EditorCard
        title="Colors"
        subtitle="Customize colors for each theme mode separately. Changes apply immediately."
      >
        <Column padX="md" gap="md" style={{ paddingBottom: spacing.md }}>
          <ModeSelector mode={mode} onChange={setMode} />
          <Text size="label" color="textQuiet">
            Editing colors for:{' '}
            <Text size="label" weight="semiBold" color="primary">
              {mode === 'dark' ? 'Dark Mode' : 'Light Mode'}
            </Text>
          </Text>
        </Column>
      </EditorCard>
      {COLOR_CATEGORIES.map((category) => (
        <CategoryCard key={category.key} category={category} mode={mode} />
      ))}
    </>
  );
}

interface ModeSelectorProps {
  mode: ThemeMode;
  /**
   * Moves the editor to the other mode; the app's own theme is left alone.
   */
  onChange: (mode: ThemeMode) => void;
}

function ModeSelector({ mode, onChange }: ModeSelectorProps) {
  return (
    <Row
      align="stretch"
      background="inputBackground"
      radius="md"
      accessibilityRole="tablist"
      pad="xs"
      gap="xs"
    >
      <ModeSegment
        icon="moon"
        label="Dark Mode Colors"
        selected={mode === 'dark'}
        onPress={() => onChange('dark')}
      />
      <ModeSegment
        icon="sunny"
        label="Light Mode Colors"
        selected={mode === 'light'}
        onPress={() => onChange('light')}
      />
    </Row>
  );
}

interface ModeSegmentProps {
  icon: IconName;
  label: string;
  selected: boolean;
  onPress: () => void;
}

function ModeSegment({ icon, label, selected, onPress }: ModeSegmentProps) {
  // Hooks must run on every render, so the color is read for an unselected segment too and applied
  // in the style only when `selected` is true.
  const backgroundColor = useColor('primary');
  const color = selected ? 'primaryContrast' : 'textSecondary';
  return (
    <Touchable
      accessibilityRole="tab"
      aria-selected={selected}
      onPress={onPress}
      style={[{ flex: 1, padding: spacing.sm, borderRadius: radii.sm }, selected && { backgroundColor }]}
    >
      <Row gap="sm" justify="center">
        <Icon name={icon} size={18} color={color} />
        <Text shrink size="note" weight="semiBold" color={color}>
          {label}
        </Text>
      </Row>
    </Touchable>
  );
}

/**
 * Keys of the categories whose cards start unfolded. They set the first state only; after that the
 * user's taps decide.
 */
const OPEN_AT_FIRST: Category['key'][] = ['surfaces', 'brand'];

function CategoryCard({ category, mode }: { category: Category; mode: ThemeMode }) {
  const { darkColors, lightColors, setThemeColor } = useAppSettings();
  // The cards are keyed by category and not by mode, so this state survives a change of tab: a
  // card that was opened for the dark colors stays open and shows the light ones.
  const [isOpen, setOpen] = useState(OPEN_AT_FIRST.includes(category.key));
  // Chosen by the edited mode, not by the one that shows. `setThemeColor` below gets the same
  // `mode`, which keeps reading and writing on the same set; if the two differed, a change would
  // land in the other theme.
  const colorsOfMode = mode === 'dark' ? darkColors : lightColors;
  const countGround = useColor('inputBackground');
  // Filtered even while the card is folded, because the header shows the count. The rows come from
  // the same array, so the number and the rows agree.
  const variables = COLOR_VARIABLES.filter((variable) => variable.category === category.key);
  return (
    <Column background="surface" radius="md" style={{ overflow: 'hidden' }}>
      <Touchable aria-expanded={isOpen} onPress={() => setOpen(!isOpen)}>
        <Row gap="sm" pad="md">
          <Icon name={category.icon} size={22} color="iconSecondary" />
          <Text shrink weight="semiBold">
            {category.label}
          </Text>
          <Text
            size="caption"
            weight="semiBold"
            color="textSecondary"
            style={{
              paddingHorizontal: 8,
              paddingVertical: 2,
              borderRadius: 10,
              backgroundColor: countGround,
            }}
          >
            {variables.length}
          </Text>
          <Row fill justify="end">
            <Icon name={isOpen ? 'chevron-up' : 'chevron-down'} color="textQuiet" />
          </Row>
        </Row>
      </Touchable>
      {isOpen &&
        variables.map(({ key, label, description }) => (
          <Column key={key}>
            <Divider />
            <ColorPickerRow
              label={label}
              description={description}
              value={colorsOfMode[key]}
              onValueChange={(color) => setThemeColor(mode, key, color)}
            />
          </Column>
        ))}
    </Column>
  );
}
