/*
 * Draws one shift outcome with a chip for each medium that can carry the news. The chips show the
 * value passed in and keep nothing themselves, so a tap becomes visible only when the parent
 * passes the new value back.
 */
import type { ChannelPrefs, Medium } from '@/api/notifications/preferences';
import { Column, Row } from '@/components/basics/Box';
import { Chip } from '@/components/basics/Chip';
import type { IconName } from '@/components/basics/Icon';
import { RowContent } from '@/components/lists/ListRow';
import { colors } from '@/theme/tokens';

/**
 * Sets the order of the chips. `medium` is the stored key and `label` the word shown and read
 * aloud.
 */
const MEDIA: { medium: Medium; label: string }[] = [
  { medium: 'in_app', label: 'In-app' },
  { medium: 'push', label: 'Push' },
  { medium: 'email', label: 'Email' },
];

interface OutcomeRowProps {
  icon: IconName;
  title: string;
  subtitle: string;
  value: ChannelPrefs[keyof ChannelPrefs];
  /** Called with the tapped medium only. */
  onChange: (choice: Partial<Record<Medium, boolean>>) => void;
}

/** By which media the user hears what became of a shift. */
export function OutcomeRow({ icon, title, subtitle, value, onChange }: OutcomeRowProps) {
  // With email off, a tap calls `onChange({ email: true })`. The label for screen readers names
  // the present state, as in "Email off for Bid declined", and the tests find the chip by it.
  return (
    <Column style={{ paddingBottom: 8 }}>
      <RowContent icon={icon} iconColor={colors.hvRed} title={title} subtitle={subtitle} />
      <Row wrap style={{ columnGap: 8, paddingLeft: 64, paddingRight: 16 }}>
        {MEDIA.map(({ medium, label }) => (
          <Chip
            key={medium}
            small
            role="button"
            icon={value[medium] ? 'checkmark' : 'close'}
            label={label}
            accessibilityLabel={`${label} ${value[medium] ? 'on' : 'off'} for ${title}`}
            selected={value[medium]}
            onPress={() => onChange({ [medium]: !value[medium] })}
          />
        ))}
      </Row>
    </Column>
  );
}
