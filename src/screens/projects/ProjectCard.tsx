/*
 * Draws a project of the hub's list in either of two forms: a card, or a line of a table with a
 * matching row of column titles. Both forms take the same props, so the list can swap one for the
 * other. The table's titles and lines go through Cells, which lays them out by one shared list of
 * columns. Wording of dates and tones of badges come from looks.
 */
import type { ReactNode } from 'react';

import { numberLabel, type Project } from '@/api/projects/projects';
import { Badge } from '@/components/basics/Badge';
import { Column, Row } from '@/components/basics/Box';
import type { IconName } from '@/components/basics/Icon';
import { IconText } from '@/components/basics/IconText';
import { Text } from '@/components/basics/Text';
import { Touchable } from '@/components/basics/Touchable';
import { TouchableCard } from '@/components/basics/TouchableCard';
import { spacing } from '@/theme/tokens';

import { dateRange, paymentTone, projectTone } from './looks';

interface ProjectProps {
  project: Project;
  onPress: () => void;
}

/**
 * Parts without data are left out of the card. Without a number an empty Row takes the badge's
 * place: the row spreads its children apart, so a lone child would move to the start and the
 * statuses would leave the right edge.
 */
export function ProjectCard({ project, onPress }: ProjectProps) {
  const number = numberLabel(project.stateAbbr, project.projectNumber);
  return (
    <TouchableCard onPress={onPress}>
      <Column gap="sm">
        <Row wrap gap="sm" justify="between">
          {number ? <Badge label={number} tone="primary" /> : <Row />}
          <Statuses project={project} />
        </Row>
        <Text size="heading" weight="semiBold">
          {project.projectName ?? 'Untitled'}
        </Text>
        {project.clientName && (
          <Text weight="medium" color="textSecondary">
            {project.clientName}
          </Text>
        )}
        {(project.startDate || project.venueName) && (
          <Row wrap gap="md">
            <Fact icon="calendar-outline" text={dateRange(project)} />
            <Fact icon="location-outline" text={project.venueName} />
          </Row>
        )}
      </Column>
    </TouchableCard>
  );
}

function Statuses({ project: { projectStatus, paymentStatus } }: { project: Project }) {
  return (
    <Row wrap gap="sm" style={{ flexShrink: 1 }}>
      {projectStatus && <Badge label={projectStatus} tone={projectTone(projectStatus)} />}
      {paymentStatus && <Badge label={paymentStatus} tone={paymentTone(paymentStatus)} />}
    </Row>
  );
}

/**
 * Returns nothing for null and for "", so a project with a venue but no start date, whose
 * dateRange is "", shows only the venue.
 */
function Fact({ icon, text }: { icon: IconName; text: string | null }) {
  if (!text) return null;
  return (
    <IconText icon={icon} size="label" color="textSecondary">
      {text}
    </IconText>
  );
}

/** The client's and the project's names share the room that the other columns leave. */
const COLUMNS = [
  { title: 'ID', width: 76 },
  { title: 'State', width: 48 },
  { title: 'Date', width: 110 },
  { title: 'Client', flex: 2 },
  { title: 'Project', flex: 3 },
  { title: 'Status', width: 96 },
  { title: 'Payment', width: 104 },
];

/**
 * The titles are made from COLUMNS itself, so they always match the cells in number and order.
 */
export function ProjectColumns() {
  return (
    <Cells>
      {COLUMNS.map(({ title }) => (
        <Text key={title} capitals size="note" weight="semiBold" color="textSecondary">
          {title}
        </Text>
      ))}
    </Cells>
  );
}

/**
 * The cells are passed as an array in the order of COLUMNS. A missing status leaves its falsy
 * value in the array and so keeps its place: with no project status, the payment badge is still at
 * index 6, under "Payment". Filtering the array would shift it to "Status".
 */
export function ProjectLine({ project, onPress }: ProjectProps) {
  const { projectStatus, paymentStatus } = project;
  return (
    <Touchable onPress={onPress}>
      <Cells>
        {[
          <Text key="id" size="label" weight="semiBold" color="primary">
            {numberLabel(project.stateAbbr, project.projectNumber)}
          </Text>,
          <Text key="state" size="label">
            {project.stateAbbr}
          </Text>,
          <Text key="date" size="label">
            {dateRange(project)}
          </Text>,
          <Text key="client" size="label">
            {project.clientName}
          </Text>,
          <Text key="name" weight="medium">
            {project.projectName ?? 'Untitled'}
          </Text>,
          projectStatus && <Badge key="status" label={projectStatus} tone={projectTone(projectStatus)} />,
          paymentStatus && <Badge key="payment" label={paymentStatus} tone={paymentTone(paymentStatus)} />,
        ]}
      </Cells>
    </Touchable>
  );
}

/**
 * Pairs children with COLUMNS by index, so a new column needs an entry there and a cell at the
 * same position in ProjectLine. What remains of an entry without its title, a width or a flex, is
 * the cell's style. Children beyond the seventh would not be drawn.
 */
function Cells({ children }: { children: ReactNode[] }) {
  return (
    <Row gap="sm" padX="md" style={{ minHeight: 52, paddingVertical: spacing.sm }}>
      {COLUMNS.map(({ title, ...room }, index) => (
        <Column key={title} style={room}>
          {children[index]}
        </Column>
      ))}
    </Row>
  );
}
