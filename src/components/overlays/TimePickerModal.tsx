import { useState } from 'react';
import { useWindowDimensions } from 'react-native';

import { formatHourMinute24, pad2 } from '@/lib/time/time24';
import { colors } from '@/theme/tokens';

import { Column, Row } from '../basics/Box';
import { Icon } from '../basics/Icon';
import { Text } from '../basics/Text';
import { PickerCard, PickerModal } from './PickerModal';
import { Wheel, WheelRow } from './Wheel';

/** In a lower window, as on a phone on its side, the chosen time stands beside the wheels. */
const MIN_HEIGHT_FOR_COLUMN = 480;

/** How far large text may enlarge the texts around the wheels, which need the room. */
const MAX_GROWTH = 1.3;

const HOURS = Array.from({ length: 24 }, (_, hour) => pad2(hour));
const MINUTES = Array.from({ length: 60 }, (_, minute) => minute);

interface TimePickerModalProps {
  visible: boolean;
  /**
   * The time with which the picker opens. If it changes later, as the current time does, the user's choice stays as it is.
   */
  selectedTime: Date;
  /** Called with the chosen time on the same day. */
  onSelect: (time: Date) => void;
  onClose: () => void;
  title?: string;
  /**
   * The step between the offered minutes. Events and shifts are planned in quarters of an hour. With 1, every minute can be
   * picked.
   */
  minuteStep?: number;
}

export function TimePickerModal({ visible, minuteStep = 15, ...clock }: TimePickerModalProps) {
  const step = minuteStep > 0 ? minuteStep : 15;
  return (
    <PickerModal visible={visible} onClose={clock.onClose}>
      <Clock step={step} {...clock} />
    </PickerModal>
  );
}

interface ClockProps extends Omit<TimePickerModalProps, 'visible' | 'minuteStep'> {
  step: number;
}

function Clock({ selectedTime, onSelect, onClose, title = 'Edit Time', step }: ClockProps) {
  const [hour, setHour] = useState(selectedTime.getHours());
  const [minute, setMinute] = useState(selectedTime.getMinutes());
  // The picker opens at the exact minute that it is given, so a minute between two steps is offered too.
  const [minutes] = useState(() => MINUTES.filter((each) => each % step === 0 || each === minute));

  const { height } = useWindowDimensions();
  const Layout = height < MIN_HEIGHT_FOR_COLUMN ? Row : Column;

  function confirm() {
    const time = new Date(selectedTime);
    time.setHours(hour, minute);
    onSelect(time);
    onClose();
  }

  return (
    <PickerCard title={title} onClose={onClose} onConfirm={confirm}>
      <Layout align="center" gap="sm">
        <Column align="center" gap="sm" style={{ flexShrink: 1 }}>
          <Text size="note" color="textSecondary" align="center" maxFontSizeMultiplier={MAX_GROWTH}>
            Select Time (24-hour)
          </Text>
          <Row gap="sm">
            <Icon name="time-outline" size={24} color={colors.hvRed} />
            <Text size="hero" weight="bold" aria-live="polite" maxFontSizeMultiplier={MAX_GROWTH}>
              {formatHourMinute24(hour, minute)}
            </Text>
          </Row>
        </Column>
        <WheelRow>
          <Wheel label="Hour" entries={HOURS} chosen={hour} onChoose={setHour} />
          <Text size="headline" weight="semiBold" aria-hidden>
            :
          </Text>
          <Wheel
            label="Minute"
            entries={minutes.map(pad2)}
            chosen={minutes.indexOf(minute)}
            onChoose={(index) => setMinute(minutes[index]!)}
          />
        </WheelRow>
      </Layout>
    </PickerCard>
  );
}
