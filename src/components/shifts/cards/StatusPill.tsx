import type { ShiftStatusDisplay } from '@/api/scheduling/shifts/shiftStatus';
import { ICON_CONTRAST, readableInk, TEXT_CONTRAST } from '@/theme/ink';
import { useAppSettings } from '@/theme/AppSettings';
import { Disc, Row } from '@/components/basics/Box';
import { Text } from '@/components/basics/Text';

type Ink = `#${string}`;

/** Where a shift stands, as schedulers see it. */
export function StatusPill({ label, fg, bg }: ShiftStatusDisplay) {
  const { theme } = useAppSettings();
  const grounds = [theme.background, theme.surface, theme.card];
  return (
    <Row gap={6} padX={10} padY="xs" style={{ backgroundColor: bg, borderRadius: 99, flexShrink: 1 }}>
      <Disc size={8} background={readableInk(fg, grounds, ICON_CONTRAST) as Ink} />
      <Text shrink size="note" weight="bold" color={readableInk(fg, grounds, TEXT_CONTRAST) as Ink}>
        {label}
      </Text>
    </Row>
  );
}
