/*
 * Draws a column of alert cards from a list that the caller owns. No state is kept here: each card
 * gets the fields of one alert plus the shared dismiss callback, and its close button hands the
 * alert's id back. A card goes away only when the caller passes a list without it.
 */
import { Column, Disc, Row } from '@/components/basics/Box';
import { GradientSurface } from '@/components/basics/GradientSurface';
import { Icon, type IconName } from '@/components/basics/Icon';
import { IconButton } from '@/components/basics/IconButton';
import { Text } from '@/components/basics/Text';
import { TextButton } from '@/components/basics/TextButton';
import { tint } from '@/theme/tint';
import { colors, radii, spacing } from '@/theme/tokens';

export interface DashboardAlert {
  /** Unique among the alerts that show. */
  id: string;
  /**
   * Picks the icon and color from LOOKS and has no effect on the order of the cards.
   */
  type: 'error' | 'warning' | 'info' | 'success';
  title: string;
  message: string;
  /**
   * The action button shows only when this label and onAction are both given.
   */
  actionLabel?: string;
  onAction?: () => void;
}

/**
 * Record makes the compiler demand a look for each alert type, so a new type can't be added
 * without one. The template type refuses color names that lack the leading #.
 */
const LOOKS: Record<DashboardAlert['type'], { icon: IconName; color: `#${string}` }> = {
  error: { icon: 'alert-circle', color: '#D70015' },
  warning: { icon: 'warning', color: '#E5A500' },
  info: { icon: 'information-circle', color: '#007AFF' },
  success: { icon: 'checkmark-circle', color: '#0DA535' },
};

interface AlertStackProps {
  alerts: DashboardAlert[];
  /**
   * Receives the id of the alert. Until the caller drops that alert from the list, its card stays.
   */
  onDismiss: (id: string) => void;
}

export function AlertStack({ alerts, onDismiss }: AlertStackProps) {
  if (alerts.length === 0) return null;
  return (
    <Column gap="sm">
      {alerts.map((alert) => (
        <AlertCard key={alert.id} {...alert} onDismiss={onDismiss} />
      ))}
    </Column>
  );
}

type AlertCardProps = DashboardAlert & Pick<AlertStackProps, 'onDismiss'>;

function AlertCard({ id, type, title, message, actionLabel, onAction, onDismiss }: AlertCardProps) {
  const { icon, color } = LOOKS[type];
  return (
    <GradientSurface style={{ borderRadius: radii.lg, padding: spacing.md }}>
      <Row gap={12} align="start">
        <Disc size={40} background={tint(color, '10')}>
          <Icon name={icon} size={22} color={color} />
        </Disc>
        <Column fill gap="xs">
          <Text size="action" weight="semiBold">
            {title}
          </Text>
          <Text size="label" color="textSecondary">
            {message}
          </Text>
          {actionLabel && onAction && (
            <TextButton label={actionLabel} color={colors.hvRed} onPress={onAction} />
          )}
        </Column>
        <IconButton
          icon="close"
          label={`Dismiss: ${title}`}
          color="textQuiet"
          onPress={() => onDismiss(id)}
        />
      </Row>
    </GradientSurface>
  );
}
