/*
 * Lists the documents a user still has to sign and, below them, the records of those already
 * signed. Both lists come from a single loaded shelf, so they change together when it is
 * refreshed. Pressing a document opens the wizard by its slug, and pressing a record opens the
 * record screen by its id. The cards and rows only display what they are given, and the screen
 * decides where each press leads.
 */
import {
  inserviceShelf,
  outstandingOf,
  type InserviceCompletion,
  type ReferenceInservice,
} from '@/api/inservices';
import { Badge } from '@/components/basics/Badge';
import { Column, Row } from '@/components/basics/Box';
import { Icon } from '@/components/basics/Icon';
import { IconDisc } from '@/components/basics/IconDisc';
import { Section } from '@/components/basics/SectionTitle';
import { Text } from '@/components/basics/Text';
import { WholeWords } from '@/components/basics/WholeWords';
import { TouchableCard } from '@/components/basics/TouchableCard';
import { ListRow } from '@/components/lists/ListRow';
import { RowGroup } from '@/components/lists/RowGroup';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { SectionCard } from '@/components/screen/SectionCard';
import { NotLoaded } from '@/components/states/NotLoaded';
import { useLoaded } from '@/contexts/data/useLoaded';
import { useHideSharedHeader } from '@/contexts/shell/useAppHeader';
import type { ScreenProps } from '@/lib/navigation/routes';
import { formatDayLocally } from '@/lib/time/days';

import type { AdminTools } from '../routes';
import { looksOf } from './statusLooks';

/** The documents that the user has yet to sign, and those they have signed. */
export function ReferenceScreen({ navigation }: ScreenProps<AdminTools, 'Reference'>) {
  useHideSharedHeader();
  // Spread into Screen as well as NotLoaded below, so one loading state drives both the screen and
  // the placeholder.
  const loaded = useLoaded(inserviceShelf);
  const { data: shelf } = loaded;
  // Stays undefined until the shelf has loaded, which is different from an empty list. The message
  // that all documents are completed tests for a length of exactly 0, so it can't flash up during
  // loading or after a failure.
  const outstanding = shelf && outstandingOf(shelf);
  // The records section is left out entirely when there are none, while the documents section is
  // always present to hold the cards, the completed message or the placeholder. A record passes on
  // its document's slug only while that document is active, and the record screen relies on this
  // to decide whether to offer another reading.
  return (
    <Screen {...loaded} header={<ScreenHeader title="Reference" onBack={navigation.goBack} />}>
      <Section icon="document-text-outline" title="In-Service Documents">
        {outstanding?.map((document) => (
          <DocumentCard
            key={document.id}
            document={document}
            onPress={() => navigation.navigate('InServiceWizard', { inserviceSlug: document.slug })}
          />
        ))}
        {outstanding?.length === 0 && (
          <SectionCard>
            <Text color="textSecondary">All documents completed. See your records below.</Text>
          </SectionCard>
        )}
        {!shelf && <NotLoaded {...loaded} />}
      </Section>
      {shelf && shelf.records.length > 0 && (
        <Section icon="checkmark-done" iconColor="success" title="My Records">
          <RowGroup>
            {shelf.records.map((record) => (
              <RecordRow
                key={record.id}
                record={record}
                onPress={() =>
                  navigation.navigate('InServiceRecord', {
                    completionId: record.id,
                    inserviceSlug: record.inservice?.active ? record.inservice.slug : '',
                  })
                }
              />
            ))}
          </RowGroup>
        </Section>
      )}
    </Screen>
  );
}

/**
 * Drawn only for outstanding documents, so its badge is a fixed "Not Started" and isn't worked out
 * from a status. To show other states here, the card would need the user's completion, which it
 * doesn't receive.
 */
function DocumentCard({ document, onPress }: { document: ReferenceInservice; onPress: () => void }) {
  // Description and version may be empty, and each is then left out without leaving a gap. The
  // description is cut to two lines to keep the cards short.
  const { title, description, version } = document;
  return (
    <TouchableCard onPress={onPress}>
      <Row gap={12}>
        <IconDisc icon="medkit-outline" size={44} color="accent" />
        <Column fill gap="xs">
          <WholeWords weight="semiBold" size="action">
            {title}
          </WholeWords>
          {description && (
            <Text size="label" color="textSecondary" numberOfLines={2}>
              {description}
            </Text>
          )}
          <Row wrap gap="sm">
            <Badge icon="ellipse-outline" label="Not Started" />
            {version && (
              <Text size="note" color="textSecondary">
                {`v${version}`}
              </Text>
            )}
          </Row>
        </Column>
        <Icon name="chevron-forward" color="textQuiet" />
      </Row>
    </TouchableCard>
  );
}

/**
 * The title falls back to "In-Service" when the record comes without its document, so the row can
 * still be read and pressed.
 */
function RecordRow({ record, onPress }: { record: InserviceCompletion; onPress: () => void }) {
  // Uses the short label meant for lists, not the title: awaiting_supervisor_signoff reads
  // "Awaiting Supervisor" here and "Awaiting Supervisor Signoff" on the record's own screen.
  const { label, color } = looksOf(record.status);
  return (
    <ListRow
      title={record.inservice?.title ?? 'In-Service'}
      subtitle={`Completed ${formatDayLocally(record.completedAt, '1/5/2026')}`}
      badge={<Badge label={label} tone={color} />}
      onPress={onPress}
    />
  );
}
