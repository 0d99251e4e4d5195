import { useState } from 'react';

import { formatDobLong } from '@/api/charts/rules/birthDates';
import { Row } from '@/components/basics/Box';
import { Icon } from '@/components/basics/Icon';
import { IconButton } from '@/components/basics/IconButton';
import { Text } from '@/components/basics/Text';
import { Touchable } from '@/components/basics/Touchable';
import { CalendarPickerModal } from '@/components/overlays/CalendarPickerModal';
import { dateKeyInTz } from '@/lib/time/time24';
import { spacing } from '@/theme/tokens';

interface DateFieldProps {
  /** The calendar's title, and the field's name for screen readers. */
  label: string;
  placeholder: string;
  /** Such as 1990-12-31; empty while none is chosen. */
  day: string;
  onChange: (day: string) => void;
  /** For two fields side by side. The chosen day then takes the icon's place. */
  isHalf?: boolean;
}

/** A date that the user may leave empty. */
export function DateField({ label, placeholder, day, onChange, isHalf = false }: DateFieldProps) {
  const [isOpen, setOpen] = useState(false);
  return (
    <>
      <Row background="inputBackground" border="inputBorder" radius="sm">
        <Touchable
          accessibilityLabel={`${label}: ${formatDobLong(day) || 'not set'}`}
          onPress={() => setOpen(true)}
          style={{ flex: 1, minHeight: 48, paddingLeft: 12, paddingVertical: spacing.sm }}
        >
          <Row gap="sm">
            {!(isHalf && day) && <Icon name="calendar-outline" color="iconSecondary" />}
            <Text fill size={isHalf ? 'label' : 'body'} color={day ? 'textPrimary' : 'textQuiet'}>
              {formatDobLong(day) || placeholder}
            </Text>
          </Row>
        </Touchable>
        {day !== '' && (
          <IconButton
            icon="close-circle"
            label={`Clear ${label}`}
            color="iconSecondary"
            onPress={() => onChange('')}
          />
        )}
      </Row>
      <CalendarPickerModal
        visible={isOpen}
        title={label}
        selectedDate={day ? new Date(`${day}T12:00:00`) : new Date()}
        onSelect={(date) => onChange(dateKeyInTz(date))}
        onClose={() => setOpen(false)}
      />
    </>
  );
}
