import { Column } from '@/components/basics/Box';

import { ColorEditor } from './ColorEditor';
import { FontCard } from './FontCard';
import { ThemeModeCard, type ThemeModeCardProps } from './ThemeModeCard';

interface StyleEditorSectionProps extends ThemeModeCardProps {
  /** `basic` has only the mode, `advanced` only the fonts and colors. */
  variant?: 'basic' | 'advanced' | 'full';
}

/** Settings for how the app looks on this device. */
export function StyleEditorSection({ variant = 'advanced', ...modeCard }: StyleEditorSectionProps) {
  return (
    <Column gap="md">
      {variant !== 'advanced' && <ThemeModeCard {...modeCard} />}
      {variant !== 'basic' && (
        <>
          <FontCard />
          <ColorEditor />
        </>
      )}
    </Column>
  );
}
