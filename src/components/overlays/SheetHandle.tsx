import { Column } from '../basics/Box';
import { useColor } from '../basics/useColor';

/** The bar at the top of a sheet. To screen readers it says nothing. */
export function SheetHandle() {
  return (
    <Column align="center" padY={10}>
      <Column style={{ width: 40, height: 5, borderRadius: 3, backgroundColor: useColor('textMuted') }} />
    </Column>
  );
}
