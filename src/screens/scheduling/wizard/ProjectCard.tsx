/*
 * Draws a project as a card that links it when tapped. Lines for a missing number, client or place
 * are left out. The card keeps no state: the caller says whether this project is being linked and
 * whether taps are accepted.
 */
import type { ProjectSummary } from '@/api/scheduling/events/bookedProjects';
import { Badge } from '@/components/basics/Badge';
import { Column, Row } from '@/components/basics/Box';
import { Spinner } from '@/components/basics/Spinner';
import { Text } from '@/components/basics/Text';
import { TouchableCard } from '@/components/basics/TouchableCard';
import { colors } from '@/theme/tokens';

import { formatDateRange } from './formatDateRange';

interface ProjectCardProps {
  project: ProjectSummary;
  isLinking: boolean;
  /**
   * May be true for cards that aren't being linked themselves. A card that is being linked keeps
   * its full opacity while disabled, so it stands out from the others.
   */
  disabled: boolean;
  onPress: () => void;
}

export function ProjectCard({ project, isLinking, disabled, onPress }: ProjectCardProps) {
  const { name, projectNumber, clientName, venueAddress, venueName, status } = project;
  const days = formatDateRange(project.startDate, project.endDate);
  // With `||`, an empty address gives way to the venue's name just as a missing one does. If both
  // are empty, the line is left out.
  const place = venueAddress || venueName;
  // A project "Gala" with number 12 is announced as "Link Gala project, number 12", and without a
  // number as "Link Gala project". The number is compared with null, so 0 would still be shown.
  // The client and the place use a ternary that ends in null, since `&&` would hand React Native
  // an empty string outside of a Text.
  return (
    <TouchableCard
      accessibilityLabel={`Link ${name} project${projectNumber === null ? '' : `, number ${projectNumber}`}`}
      aria-busy={isLinking}
      disabled={disabled}
      disabledOpacity={isLinking ? 1 : undefined}
      onPress={onPress}
      style={{ flexGrow: 1, justifyContent: 'flex-start' }}
    >
      <Column gap="sm">
        <Row wrap justify="between" gap="sm">
          {projectNumber !== null && <Badge isFilled label={`#${projectNumber}`} tone={colors.hvRed} />}
          <Text size="label" weight="medium" color="textSecondary">
            {days}
          </Text>
        </Row>
        <Column gap={2}>
          <Text size="action" weight="bold" numberOfLines={2}>
            {name}
          </Text>
          {clientName ? <Text numberOfLines={1}>{clientName}</Text> : null}
          {place ? (
            <Text size="label" color="textSecondary" numberOfLines={2}>
              {place}
            </Text>
          ) : null}
        </Column>
        <Row wrap justify="between" gap="sm">
          <Text shrink size="label" color="textQuiet">
            {status}
          </Text>
          {isLinking ? (
            <Spinner color={colors.hvRed} />
          ) : (
            <Text weight="semiBold" color={colors.hvRed}>
              Link Project
            </Text>
          )}
        </Row>
      </Column>
    </TouchableCard>
  );
}
