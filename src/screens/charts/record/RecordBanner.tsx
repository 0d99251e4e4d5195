import type { ReactNode } from 'react';

import { Column, Row } from '@/components/basics/Box';
import { useColor } from '@/components/basics/useColor';
import { FRAME_WIDTHS } from '@/components/screen/frameWidths';
import { tint } from '@/theme/tint';

/** A state of the whole chart, between its header and its tabs. On a narrow phone, the buttons wrap below the text. */
export function RecordBanner({
  color,
  children,
}: {
  color: 'success' | 'alert' | 'destructive';
  children: ReactNode;
}) {
  const own = useColor(color);
  return (
    <Column background={tint(own, '22')} style={{ borderBottomWidth: 1, borderBottomColor: own }}>
      <Row wrap gap="sm" padX="md" padY="sm" maxWidth={FRAME_WIDTHS.text}>
        {children}
      </Row>
    </Column>
  );
}
