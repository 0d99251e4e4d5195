/*
 * Lets the user choose a font for each role in the app's typography. `FontCard` takes the chosen
 * keys from the app settings and gives each role a row that unfolds into the list of available
 * fonts. A choice goes through `setFont` to the settings and returns as the row's `value`.
 */
import { useState } from 'react';

import { Column } from '@/components/basics/Box';
import { Divider } from '@/components/basics/Divider';
import { Icon } from '@/components/basics/Icon';
import { RowContent } from '@/components/lists/ListRow';
import { OptionRow } from '@/components/lists/OptionRow';
import { Touchable } from '@/components/basics/Touchable';
import { useAppSettings } from '@/theme/AppSettings';
import { AVAILABLE_FONTS, type FontRole } from '@/theme/tokens';

import { EditorCard } from './EditorCard';

/**
 * `role` looks up and sets the font, and the other fields are spread into `FontPickerRow`, so
 * their names must match its props.
 */
const ROLES: { role: FontRole; label: string; description: string }[] = [
  { role: 'primary', label: 'Primary Font', description: 'Main body text and content' },
  { role: 'headings', label: 'Headings Font', description: 'Titles and section headers' },
  { role: 'secondary', label: 'Secondary Font', description: 'Subtitles and auxiliary text' },
];

export function FontCard() {
  const { fonts, setFont } = useAppSettings();
  return (
    <EditorCard title="Fonts" subtitle="Customize the typography used throughout the app.">
      {ROLES.map(({ role, ...texts }) => (
        <Column key={role}>
          <Divider />
          <FontPickerRow {...texts} value={fonts[role]} onValueChange={(font) => setFont(role, font)} />
        </Column>
      ))}
    </EditorCard>
  );
}

interface FontPickerRowProps {
  label: string;
  description: string;
  /** The key of a font in `AVAILABLE_FONTS`. */
  value: string;
  onValueChange: (key: string) => void;
}

function FontPickerRow({ label, description, value, onValueChange }: FontPickerRowProps) {
  // Each row has its own state, so opening one list doesn't close another.
  const [isOpen, setOpen] = useState(false);
  // A key that isn't in the list shows as "Unknown", and then no option below is marked as
  // selected.
  const chosen = AVAILABLE_FONTS.find(({ key }) => key === value)?.label ?? 'Unknown';
  return (
    <>
      <Touchable aria-expanded={isOpen} onPress={() => setOpen(!isOpen)}>
        <RowContent
          title={label}
          subtitle={description}
          value={chosen}
          right={<Icon name={isOpen ? 'chevron-up' : 'chevron-down'} color="textQuiet" />}
        />
      </Touchable>
      {isOpen &&
        AVAILABLE_FONTS.map((font) => (
          <OptionRow
            key={font.key}
            label={font.label}
            selected={font.key === value}
            onPress={() => {
              // The font takes effect on the tap, with no step to confirm it. Tapping the current
              // font sets it again and folds the list.
              onValueChange(font.key);
              setOpen(false);
            }}
          />
        ))}
    </>
  );
}
