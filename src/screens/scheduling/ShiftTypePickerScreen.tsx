import { SHIFT_TYPE_ROWS, SHIFT_TYPES } from '@/api/scheduling/shifts/shiftTypes';
import { Icon } from '@/components/basics/Icon';
import { Touchable } from '@/components/basics/Touchable';
import { answer } from '@/components/editors/usePicker';
import { shiftTypePicker } from '@/components/scheduling/shiftTypePicker';
import { RowContent } from '@/components/lists/ListRow';
import { RowGroup } from '@/components/lists/RowGroup';
import { FRAME_WIDTHS } from '@/components/screen/frameWidths';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import type { ScreenProps } from '@/lib/navigation/routes';
import { colors } from '@/theme/tokens';

import type { SchedulingRoutes } from './routes';

/** Chooses what a shift is staffed with, in one tap. */
export function ShiftTypePickerScreen({
  route,
  navigation,
}: ScreenProps<SchedulingRoutes, 'ShiftTypePicker'>) {
  const { currentType, fieldKey } = route.params;
  return (
    <Screen
      maxWidth={FRAME_WIDTHS.narrow}
      header={<ScreenHeader title="Shift Type" onBack={navigation.goBack} />}
    >
      <RowGroup>
        {SHIFT_TYPES.map((type) => {
          const isCurrent = type === currentType;
          return (
            <Touchable
              key={type}
              accessibilityRole="radio"
              aria-checked={isCurrent}
              onPress={() => answer(navigation, shiftTypePicker, fieldKey, type)}
              style={isCurrent && { borderWidth: 1, borderColor: colors.hvRed }}
            >
              <RowContent
                {...SHIFT_TYPE_ROWS[type]}
                title={type}
                iconColor={isCurrent ? colors.hvRed : undefined}
                right={
                  isCurrent ? (
                    <Icon name="checkmark-circle" color={colors.hvRed} />
                  ) : (
                    <Icon name="chevron-forward" color="textQuiet" />
                  )
                }
              />
            </Touchable>
          );
        })}
      </RowGroup>
    </Screen>
  );
}
