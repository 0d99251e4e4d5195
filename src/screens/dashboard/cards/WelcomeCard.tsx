/*
 * Draws the greeting card of the dashboard: a headline with the user's first name, a short
 * introduction, a fixed list of tour rows and one button. The card holds no state of its own.
 * Pressing the button only calls onDismiss, so whoever renders the card must take it away and
 * remember the answer.
 */
import { Column, Row } from '@/components/basics/Box';
import { Button } from '@/components/basics/Button';
import { Divider } from '@/components/basics/Divider';
import { GradientSurface } from '@/components/basics/GradientSurface';
import type { IconName } from '@/components/basics/Icon';
import { IconDisc } from '@/components/basics/IconDisc';
import { Text } from '@/components/basics/Text';
import { radii, spacing } from '@/theme/tokens';

interface WelcomeCardProps {
  /**
   * Goes into the headline as it is, with no fallback, so an empty name leaves a greeting without
   * one.
   */
  firstName: string;
  onDismiss: () => void;
}

/**
 * Rows appear in the order of this array. The label also serves as the React key of its row, so no
 * two entries may share one.
 */
const TOUR: { icon: IconName; label: string; description: string }[] = [
  {
    icon: 'speedometer',
    label: 'Dashboard',
    description: "Your home base — and your event console when you're on shift.",
  },
  {
    icon: 'calendar',
    label: 'Shifts',
    description: 'Browse upcoming shifts, claim openings, and manage your schedule.',
  },
  {
    icon: 'headset',
    label: 'Communications',
    description: 'Direct messages, group chats, and open company channels.',
  },
  { icon: 'apps', label: 'Resources', description: 'Profile, training, resources, and settings.' },
];

/** Shows newcomers around. */
export function WelcomeCard({ firstName, onDismiss }: WelcomeCardProps) {
  return (
    <GradientSurface style={{ borderRadius: radii.lg, padding: spacing.lg, gap: spacing.md }}>
      <Text size="headline" weight="bold" heading={2}>
        {`Hi ${firstName}  👋`}
      </Text>
      <Text size="action" weight="semiBold">
        Welcome to the new Sentrova
      </Text>
      <Text color="textSecondary">
        {
          "When you're working an event, your shift, post, and event actions will show up here. Until then, here's a quick tour:"
        }
      </Text>
      <Divider inset={0} />
      {TOUR.map(({ icon, label, description }) => (
        <Row key={label} gap="md" align="start">
          <IconDisc icon={icon} color="primary" size={40} />
          <Column fill gap={2}>
            <Text weight="semiBold">{label}</Text>
            <Text size="label" color="textSecondary">
              {description}
            </Text>
          </Column>
        </Row>
      ))}
      <Divider inset={0} />
      <Button label="Got it" accessibilityLabel="Dismiss welcome message" onPress={onDismiss} />
    </GradientSurface>
  );
}
