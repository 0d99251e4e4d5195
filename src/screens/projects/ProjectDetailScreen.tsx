/*
 * Shows one project in full and lets the user change its statuses and flags on the spot. Detail
 * loads the record by the id in the route and hands it down to the cards; none of the parts here
 * keeps a copy of it. Changes go through useChange, which alters the loaded record by way of
 * showAtOnce and sends the same change to the server by updateProject. The controls therefore read
 * their values straight from the project they are given.
 */
import { View } from 'react-native';

import {
  numberLabel,
  projectDetail,
  updateProject,
  type ProjectChanges,
  type ProjectDetail,
} from '@/api/projects/projects';
import { Badge } from '@/components/basics/Badge';
import { Column, Row } from '@/components/basics/Box';
import { Icon, type IconName } from '@/components/basics/Icon';
import { SectionTitle } from '@/components/basics/SectionTitle';
import { Text } from '@/components/basics/Text';
import { TouchableChoice } from '@/components/basics/TouchableChoice';
import { useIsTextLarge } from '@/components/basics/useTextRoom';
import { DropdownField } from '@/components/fields/DropdownField';
import { ListRow } from '@/components/lists/ListRow';
import { Columns } from '@/components/screen/Columns';
import { FRAME_WIDTHS } from '@/components/screen/frameWidths';
import { NoRecord } from '@/components/screen/NoRecord';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { SectionCard } from '@/components/screen/SectionCard';
import { useSending } from '@/components/forms/useSending';
import { showAtOnce } from '@/contexts/data/showAtOnce';
import { useLoaded } from '@/contexts/data/useLoaded';
import type { ScreenProps } from '@/lib/navigation/routes';
import { showAlert } from '@/services/alert';
import { radii, spacing } from '@/theme/tokens';

import { forProjectHub } from './access';
import { ClientDetailsCard } from './ClientDetailsCard';
import { NotesActivity } from './NotesActivity';
import { RequestDatesCard } from './RequestDatesCard';
import type { ProjectRoutes } from './routes';

/**
 * The wrapper admits only those with access to the full hub. Detail can be named above its
 * definition because function declarations are hoisted; as a const arrow function it would fail
 * when the module loads.
 */
export const ProjectDetailScreen = forProjectHub(Detail);

function Detail({ route, navigation }: ScreenProps<ProjectRoutes, 'ProjectDetail'>) {
  const { projectId } = route.params;
  const onBack = navigation.goBack;
  // With large text the number's badge moves out of the header into a row of its own at the top of
  // the content. It is shown in one of the two places, never in both.
  const isTextLarge = useIsTextLarge();
  const loaded = useLoaded(projectDetail(projectId));
  const { data: project } = loaded;
  // From here on the project is present, so the parts below needn't check for it. The load state
  // goes along to NoRecord, since a missing project may also mean that loading hasn't finished or
  // has failed. All hooks stand above this return, as their order must not change between renders.
  if (!project) {
    return (
      <NoRecord title="Project" icon="alert-circle-outline" missing="Project not found" loaded={loaded} />
    );
  }
  const number = numberLabel(project.stateAbbr, project.projectNumber);
  // Undefined rather than an empty badge, so that the header gets no action and the row for large
  // text is skipped too.
  const badge = number ? <Badge label={number} tone="primary" /> : undefined;
  return (
    <Screen
      {...loaded}
      maxWidth={FRAME_WIDTHS.wide}
      header={
        <ScreenHeader
          title={project.projectName ?? 'Untitled Project'}
          subtitle={project.clientName ?? undefined}
          onBack={onBack}
          actions={isTextLarge ? undefined : badge}
        />
      }
    >
      {isTextLarge && badge && <Row>{badge}</Row>}
      <Columns most={2}>
        <Column gap="md">
          <Statuses project={project} />
          <ProjectInfo project={project} />
          <ClientDetailsCard project={project} />
        </Column>
        <Column gap="md">
          <RequestDatesCard dates={project.dates} />
          <ActionButtons />
          <NotesActivity projectId={project.id} />
        </Column>
      </Columns>
    </Screen>
  );
}

/**
 * Keeps "" as the value but gives it a label that can be seen. It must stand above STATUSES, which
 * calls it while the module loads.
 */
const toOption = (value: string) => ({ value, label: value || '(none)' });

/**
 * Each entry links two names of one field: key is its name in the loaded ProjectDetail, column its
 * name in the ProjectChanges sent to the server. A wrong pair would show one field and save
 * another. The const assertion keeps the keys as literal types, so project[key] can be checked.
 */
const STATUSES = [
  {
    name: 'Project',
    key: 'projectStatus',
    column: 'project_status',
    options: ['New', 'In Progress', 'Confirmed', 'Published', 'Covered'].map(toOption),
  },
  {
    name: 'Payment',
    key: 'paymentStatus',
    column: 'payment_status',
    options: ['', 'Quote Sent', 'Invoice Sent', 'Paid'].map(toOption),
  },
] as const;

/**
 * Pairs key and column as STATUSES does, but for fields that are either on or off.
 */
const FLAGS = [
  { label: 'LGBTQ+', icon: 'heart', color: '#C084FC', key: 'includeLgbtq', column: 'include_lgbtq' },
  {
    label: 'Hydration',
    icon: 'water',
    color: '#38BDF8',
    key: 'includeHydration',
    column: 'include_hydration',
  },
] as const;

/**
 * Gives a control its own way to save changes of one project, with its own sending state. Two
 * callers of this hook don't share isSending, so how many controls wait for each other depends on
 * where it is called.
 */
function useChange({ id }: ProjectDetail, failureMessage: string) {
  const { run, isSending } = useSending();
  // Takes the same change twice, in the app's names and in the server's. Choosing "Paid" gives {
  // paymentStatus: 'Paid' } to lay over the loaded record and { payment_status: 'Paid' } to send.
  // If no record is loaded, the updater returns what it got instead of building a project from the
  // changed field alone. The promise is dropped with void, so callers don't wait for it; run gets
  // the words for a failure.
  const change = (shown: Partial<ProjectDetail>, stored: ProjectChanges) =>
    void run(
      () =>
        showAtOnce(
          projectDetail(id),
          (before) => before && { ...before, ...shown },
          () => updateProject(id, stored),
          { again: true },
        ),
      { failureTitle: 'Error', failureMessage },
    );
  return { change, isSending };
}

/**
 * Both dropdowns share one useChange, so while either is being saved both are disabled. The flags
 * stand in the same grid but aren't affected, as each of them calls the hook itself.
 */
function Statuses({ project }: { project: ProjectDetail }) {
  const { change, isSending } = useChange(project, 'Failed to update status.');
  return (
    <Columns least={130} most={2}>
      {STATUSES.map(({ name, key, column, options }) => (
        <DropdownField
          key={key}
          label={`${name} Status`}
          placeholder="—"
          options={options}
          value={project[key]}
          disabled={isSending}
          onValueChange={(value) => change({ [key]: value }, { [column]: value })}
        />
      ))}
      {FLAGS.map((flag) => (
        <Flag key={flag.key} flag={flag} project={project} />
      ))}
    </Columns>
  );
}

/**
 * The flag's type is taken from FLAGS, so an entry added there is accepted here without another
 * edit.
 */
interface FlagProps {
  flag: (typeof FLAGS)[number];
  project: ProjectDetail;
}

/** Each flag is saved by itself, so a user can set one while another is still being saved. */
function Flag({ flag: { label, icon, color, key, column }, project }: FlagProps) {
  // Only change is taken, not isSending: a flag isn't disabled while it is being saved.
  const { change } = useChange(project, 'Failed to update flag.');
  // The new value is always the opposite of the one in the loaded project. There is no local
  // state, so the tick follows the record.
  const isOn = project[key];
  return (
    <TouchableChoice
      accessibilityRole="checkbox"
      isChosen={isOn}
      look="tinted"
      color={color}
      background="surface"
      border="inputBorder"
      onPress={() => change({ [key]: !isOn }, { [column]: !isOn })}
      style={{ flexGrow: 1, minHeight: 52, paddingHorizontal: spacing.md, borderRadius: radii.md }}
    >
      <Row gap="sm" style={{ minHeight: 52 }}>
        <Icon name={icon} size={18} color={isOn ? color : 'iconMuted'} />
        <Text fill weight="medium" color={isOn ? 'textPrimary' : 'textSecondary'}>
          {label}
        </Text>
        {isOn && <Icon name="checkmark" size={18} color={color} />}
      </Row>
    </TouchableChoice>
  );
}

/**
 * Rows without a value vanish by themselves in InfoRow, while the requestor's notes need their own
 * test because they have a heading that would otherwise stand alone.
 */
function ProjectInfo({ project }: { project: ProjectDetail }) {
  return (
    <SectionCard title="Project Info">
      <InfoRow icon="location-outline" label="Venue" value={project.venueName} />
      <InfoRow icon="map-outline" label="Address" value={project.venueAddress} />
      <InfoRow icon="ticket-outline" label="Event Type" value={project.eventType} />
      <InfoRow icon="people-outline" label="Guests" value={project.guestCount} />
      {project.notes ? (
        <Column gap="xs">
          <SectionTitle title="Requestor Notes" />
          <Text>{project.notes}</Text>
        </Column>
      ) : null}
    </SectionCard>
  );
}

interface InfoRowProps {
  icon: IconName;
  label: string;
  value: string | number | null;
}

/**
 * Hides the row for null and "", and also for the number 0, so a guest count of 0 isn't shown.
 */
function InfoRow({ icon, label, value }: InfoRowProps) {
  if (!value) return null;
  return (
    <Row gap="sm" align="start" accessible>
      <Icon name={icon} size={18} color="iconMuted" />
      <Column fill>
        <Text size="label" color="textSecondary">
          {label}
        </Text>
        <Text>{value}</Text>
      </Column>
    </Row>
  );
}

/**
 * The label is also the React key of the row, so no two entries may share one. The title heads the
 * alert and may differ from the label, as "Upload Quote" does for "Upload a Quote".
 */
const ACTIONS: readonly { label: string; icon: IconName; title: string; message: string }[] = [
  {
    label: 'Request Availability',
    icon: 'calendar-outline',
    title: 'Request Availability',
    message: 'Scheduling flow coming soon.',
  },
  {
    label: 'Create Event',
    icon: 'clipboard-outline',
    title: 'Create Event',
    message: 'Event/shift creation coming soon.',
  },
  {
    label: 'Edit Request Details',
    icon: 'pencil-outline',
    title: 'Edit Request',
    message: 'Edit flow coming soon.',
  },
  {
    label: 'Upload a Quote',
    icon: 'cloud-upload-outline',
    title: 'Upload Quote',
    message: 'Document picker coming soon.',
  },
  {
    label: 'Re-Send Confirmation',
    icon: 'mail-outline',
    title: 'Re-Send',
    message: 'Confirmation email flow coming soon.',
  },
];

function ActionButtons() {
  return (
    <SectionCard title="Actions" gap="sm">
      <View>
        {ACTIONS.map(({ label, icon, title, message }) => (
          <ListRow key={label} isFlush title={label} icon={icon} onPress={() => showAlert(title, message)} />
        ))}
      </View>
    </SectionCard>
  );
}
