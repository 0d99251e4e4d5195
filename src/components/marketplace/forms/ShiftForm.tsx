import type { ComponentProps, ReactNode } from 'react';

import { Card } from '@/components/basics/Card';
import { formatClocks, formatDateShort } from '@/lib/time/time24';
import { Column } from '@/components/basics/Box';
import { Button } from '@/components/basics/Button';
import { type IconName } from '@/components/basics/Icon';
import { IconText } from '@/components/basics/IconText';
import { IconButton } from '@/components/basics/IconButton';
import { Text } from '@/components/basics/Text';
import { type ColorValue } from '@/components/basics/useColor';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';

export interface FormShift {
  eventName: string;
  venueName?: string;
  facilityName?: string;
  locationHint?: string | null;
  startDate: string;
  endDate: string;
  /** The event's time zone. Without it, times are in that of the device. */
  timeZone?: string | null;
  /** The provider whose shift would be covered, if the form asks to cover one. */
  coveredName?: string;
}

/** What a form about a shift is given by the screen or the sheet that it fills. */
export interface ShiftFormProps {
  shift: FormShift;
  /** The field for the provider's note. */
  note: ReactNode;
  isBusy: boolean;
  onSubmit: () => void;
  onClose: () => void;
}

interface FrameProps extends ShiftFormProps {
  title: string;
  subtitle: string;
  submit: Pick<ComponentProps<typeof Button>, 'label' | 'icon' | 'kind'>;
  /** What the provider should know before they submit the form. */
  children: ReactNode;
}

export function ShiftForm({ title, subtitle, submit, shift, note, children, ...state }: FrameProps) {
  return (
    <Screen
      header={
        <ScreenHeader
          title={title}
          actions={<IconButton icon="close" label="Close" color="destructive" onPress={state.onClose} />}
        />
      }
      footer={<Button {...submit} busy={state.isBusy} onPress={state.onSubmit} />}
    >
      <Text color="textSecondary">{subtitle}</Text>
      <ShiftBox {...shift} />
      <Column>{note}</Column>
      {children}
    </Screen>
  );
}

function ShiftBox({ eventName, startDate, endDate, timeZone, coveredName, ...place }: FormShift) {
  return (
    <Card>
      <Text size="title" weight="bold" numberOfLines={2} heading={2}>
        {eventName}
      </Text>
      {coveredName && <Fact icon="person" color="alert" text={`Covering for ${coveredName}`} />}
      <Fact icon="calendar-outline" text={formatDateShort(startDate, timeZone)} isBold />
      <Fact icon="time-outline" text={formatClocks([startDate, endDate], timeZone, ' - ')} isBold />
      <Fact
        icon="location-outline"
        text={place.venueName || place.facilityName || place.locationHint || 'Location TBD'}
      />
    </Card>
  );
}

interface FactProps {
  icon: IconName;
  text: string;
  color?: ColorValue;
  isBold?: boolean;
}

/** A line about a shift. In a bold line, which is for what matters most, only the icon has the color. */
export function Fact({ icon, text, color = 'textSecondary', isBold }: FactProps) {
  return (
    <IconText
      icon={icon}
      iconColor={color}
      size={isBold ? 'action' : 'body'}
      weight={isBold ? 'bold' : 'medium'}
      color={isBold ? 'textPrimary' : color}
    >
      {text}
    </IconText>
  );
}
