/*
 * Shows a radio card for each shift type and hands the tapped one back to the opener. There is no
 * save step: the tap calls answer, which leaves the type with shiftTypePicker under the opener's
 * fieldKey and leads back, and the opener collects it from there.
 */
import { SHIFT_TYPE_ROWS, SHIFT_TYPES } from '@/api/scheduling/shifts/shiftTypes';
import { Column } from '@/components/basics/Box';
import { answer } from '@/components/editors/usePicker';
import { ChoiceCard } from '@/components/fields/ChoiceCard';
import { shiftTypePicker } from '@/components/scheduling/shiftTypePicker';
import { FRAME_WIDTHS } from '@/components/screen/frameWidths';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import type { ScreenProps } from '@/lib/navigation/routes';

import type { SchedulingRoutes } from './routes';

/** Chooses the role that a shift is staffed with, in one tap. */
export function ShiftTypePickerScreen({
  route,
  navigation,
}: ScreenProps<SchedulingRoutes, 'ShiftTypePicker'>) {
  // currentType only decides which card is marked. fieldKey is passed back unchanged, so the
  // opener can tell which of its fields the answer belongs to.
  const { currentType, fieldKey } = route.params;
  // SHIFT_TYPES sets the order of the cards, and each type in it needs a row in SHIFT_TYPE_ROWS,
  // or reading its icon would throw.
  return (
    <Screen
      maxWidth={FRAME_WIDTHS.narrow}
      header={<ScreenHeader title="Shift Type" onBack={navigation.goBack} />}
    >
      <Column gap="sm" role="radiogroup" aria-label="Shift Type">
        {SHIFT_TYPES.map((type) => (
          <ChoiceCard
            key={type}
            title={type}
            icon={SHIFT_TYPE_ROWS[type].icon}
            hint={SHIFT_TYPE_ROWS[type].subtitle}
            isChosen={type === currentType}
            onPress={() => answer(navigation, shiftTypePicker, fieldKey, type)}
          />
        ))}
      </Column>
    </Screen>
  );
}
