/*
 * Shows a project's notes as a card of entries, with a bar below them for adding another. The
 * notes come from useLoaded(projectNotes(projectId)) and are drawn in the order in which they
 * arrive, with no sorting here. The bar calls addProjectNote with the same project id and with the
 * id that NoteBar hands over beside the text.
 */
import { addProjectNote, projectNotes, type ProjectNote } from '@/api/projects/projects';
import { Column, Disc, Row } from '@/components/basics/Box';
import { Icon } from '@/components/basics/Icon';
import { Text } from '@/components/basics/Text';
import { NoteBar } from '@/components/forms/NoteBar';
import { SectionCard } from '@/components/screen/SectionCard';
import { NotLoaded } from '@/components/states/NotLoaded';
import { useLoaded } from '@/contexts/data/useLoaded';
import { formatDay } from '@/lib/time/days';
import { formatTime24 } from '@/lib/time/time24';

/** The notes on a project, also those that the server has added, the newest first. */
export function NotesActivity({ projectId }: { projectId: string }) {
  // The whole load state is kept, not just the notes, because NotLoaded needs it when there is
  // nothing to list. Both undefined and an empty array lead there.
  const loaded = useLoaded(projectNotes(projectId));
  const { data: notes } = loaded;
  return (
    <SectionCard title="Notes & Activity">
      {notes?.length ? (
        notes.map((note) => <Entry key={note.id} note={note} />)
      ) : (
        <NotLoaded
          {...loaded}
          empty={
            <Text align="center" color="textMuted">
              No notes yet
            </Text>
          }
        />
      )}
      <NoteBar
        multiline
        placeholder="Add a note..."
        sendLabel="Add note"
        draftKey={`note of ${projectId}`}
        failureTitle="Couldn't add the note"
        onSend={(text, id) => addProjectNote(projectId, text, id)}
      />
    </SectionCard>
  );
}

/**
 * Entries by the system get a cog, others the first letter of the author's name. A null or empty
 * name has no first letter, so it gives "?" in the disc and "Unknown" beside it.
 */
function Entry({ note: { authorName, noteText, isBySystem, createdAt } }: { note: ProjectNote }) {
  return (
    <Row gap="sm" align="start" accessible>
      <Disc size={32} background="cardBorder">
        {isBySystem ? (
          <Icon name="cog" size={18} color="iconSecondary" />
        ) : (
          <Text size="label" weight="bold">
            {authorName?.[0]?.toUpperCase() ?? '?'}
          </Text>
        )}
      </Disc>
      <Column fill gap={2}>
        <Row wrap gap="sm" justify="between">
          <Text shrink weight="semiBold">
            {authorName || 'Unknown'}
          </Text>
          <Text size="note" color="textSecondary">
            {`${formatDay(createdAt, '01/05/26')} ${formatTime24(createdAt)}`}
          </Text>
        </Row>
        <Text>{noteText}</Text>
      </Column>
    </Row>
  );
}
