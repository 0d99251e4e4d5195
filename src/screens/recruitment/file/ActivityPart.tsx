import { useState } from 'react';

import { describeActivity, wholeNote, type CandidateActivity } from '@/api/recruitment/activity';
import { formatRelativeTime } from '@/api/recruitment/formats';
import { Column } from '@/components/basics/Box';
import { Card } from '@/components/basics/Card';
import { Divider } from '@/components/basics/Divider';
import { Section } from '@/components/basics/SectionTitle';
import { Text } from '@/components/basics/Text';
import { TextButton } from '@/components/basics/TextButton';

interface ActivityPartProps {
  activity: CandidateActivity[];
  onAddNote?: () => void;
}

/** The latest events of an application, the newest first. */
export function ActivityPart({ activity, onAddNote }: ActivityPartProps) {
  return (
    <Section
      title="Activity"
      action={<TextButton label="+ Add note" size="label" disabled={!onAddNote} onPress={onAddNote} />}
    >
      {activity.length === 0 ? (
        <Text color="textSecondary">No activity yet.</Text>
      ) : (
        <Card>
          {activity.map((entry, index) => (
            <Column key={entry.id} gap="sm">
              {index > 0 && <Divider inset={0} />}
              <Entry entry={entry} />
            </Column>
          ))}
        </Card>
      )}
    </Section>
  );
}

function Entry({ entry }: { entry: CandidateActivity }) {
  const note = wholeNote(entry);
  const [isWhole, setWhole] = useState(false);
  return (
    <Column gap={2}>
      <Text>{describeActivity(entry)}</Text>
      <Text size="note" color="textSecondary">
        {`${entry.actorName ? `${entry.actorName} · ` : ''}${formatRelativeTime(entry.createdAt)}`}
      </Text>
      {note && isWhole && <Text selectable>{note}</Text>}
      {note && (
        <TextButton
          label={isWhole ? 'Show less' : 'Show whole note'}
          size="label"
          onPress={() => setWhole(!isWhole)}
          style={{ alignSelf: 'flex-start' }}
        />
      )}
    </Column>
  );
}
