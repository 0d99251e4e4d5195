import { Badge } from '@/components/basics/Badge';
import { countOf } from '@/lib/text/countOf';
import { formatDayLocally } from '@/lib/time/days';

import { Column } from '../basics/Box';
import { Text } from '../basics/Text';
import { useColor } from '../basics/useColor';

import { PersonPicture } from './PersonPicture';
import { getChannelIcon, getTypeLabel } from './threadLooks';
import { ThreadPicture } from './ThreadPicture';
import { TimezoneDisplay } from './TimezoneDisplay';
import type { ThreadDetail, ThreadParticipant } from './types';

const PICTURE = 80;

interface ConversationIntroProps {
  thread: ThreadDetail;
  /** The other person of a direct message. */
  dmOtherParticipant?: ThreadParticipant;
}

/** The introduction above the first message of a conversation. */
export function ConversationIntro({ thread, dmOtherParticipant }: ConversationIntroProps) {
  const borderBottomColor = useColor('divider');
  return (
    <Column align="center" gap="sm" pad="lg" style={{ borderBottomWidth: 1, borderBottomColor }}>
      {thread.type === 'dm' && dmOtherParticipant ? (
        <Person person={dmOtherParticipant} />
      ) : (
        <Group thread={thread} />
      )}
    </Column>
  );
}

function Person({ person }: { person: ThreadParticipant }) {
  const { name, role, avatarUrl } = person;
  return (
    <>
      <PersonPicture name={name} avatarUrl={avatarUrl} size={PICTURE} />
      <Text size="headline" weight="bold" align="center">
        {name}
      </Text>
      {role ? <Text color="textSecondary">{role}</Text> : null}
      <Text size="label" color="textMuted" align="center">
        {`This is the beginning of your direct message conversation with ${name}.`}
      </Text>
      <TimezoneDisplay participant={person} />
    </>
  );
}

function Group({ thread }: { thread: ThreadDetail }) {
  const { name, description, createdAt, participants, memberCount = participants.length } = thread;
  const created = formatCreatedDate(createdAt);
  const facts = [created && `Created ${created}`, memberCount > 0 && countOf(memberCount, 'member')].filter(
    Boolean,
  );
  return (
    <>
      <ThreadPicture thread={{ icon: thread.icon }} icon={getChannelIcon(thread)} size={PICTURE} />
      <Text size="headline" weight="bold" align="center">
        {name}
      </Text>
      <Badge capitals label={getTypeLabel(thread)} />
      {description ? (
        <Text color="textSecondary" align="center">
          {description}
        </Text>
      ) : null}
      {facts.length > 0 && (
        <Text size="label" color="textMuted" align="center">
          {facts.join(' · ')}
        </Text>
      )}
    </>
  );
}

/** Such as "March 3, 2026". */
function formatCreatedDate(createdAt: string | null | undefined): string {
  return formatDayLocally(createdAt ?? '', 'January 5, 2026');
}
