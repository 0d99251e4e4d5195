import { useNavigation } from '@react-navigation/native';
import type { ComponentProps } from 'react';

import type { Zone } from '@/lib/time/zoneTime';
import { serverNow } from '@/services/serverClock';

import { EditableRow } from '../fields/EditableRow';
import { editedParam } from './editorHandBack';
import { useEditedField } from './useEditedField';

interface DateTimeRowProps extends Omit<ComponentProps<typeof EditableRow>, 'onPress'> {
  /** The title of the editor. */
  title: string;
  fieldKey: string;
  /** Where the editor begins: now, when nothing better is known. */
  openAt: string | null | undefined;
  minValue?: string;
  /** What is still to come isn't accepted. */
  isPast?: boolean;
  /** The time zone in which the time is entered. Without one, that of the phone counts. */
  zone: Zone;
  /** See `minuteStep` of `TimePickerModal`. */
  minuteStep?: number;
  onEdited: (time: string) => void;
}

/** Shows a moment as its screen writes it; a tap opens it in the date and time editor. */
export function DateTimeRow({
  title,
  fieldKey,
  openAt,
  minValue,
  isPast,
  zone,
  minuteStep,
  onEdited,
  ...row
}: DateTimeRowProps) {
  const { navigate } = useNavigation();
  useEditedField(fieldKey, onEdited);
  return (
    <EditableRow
      {...row}
      onPress={() =>
        navigate('DateTimeEditor', {
          title,
          fieldKey: editedParam(fieldKey),
          initialValue: openAt ?? serverNow(),
          minValue,
          maxValue: isPast ? serverNow() : undefined,
          timeZone: zone ?? undefined,
          minuteStep,
        })
      }
    />
  );
}
