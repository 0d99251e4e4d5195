import { useWindowDimensions, View } from 'react-native';

import { nameOf, type AdminUserListItem } from '@/api/accounts/accounts';
import { Badge, type BadgeTone } from '@/components/basics/Badge';
import { Column, Row } from '@/components/basics/Box';
import { Icon } from '@/components/basics/Icon';
import { Text } from '@/components/basics/Text';
import { TouchableCard } from '@/components/basics/TouchableCard';
import { useIsTextLarge } from '@/components/basics/useTextRoom';
import { isOnline } from '@/components/conversation/people';
import { OnlineDot, PersonPicture } from '@/components/conversation/PersonPicture';

interface UserCardProps {
  user: AdminUserListItem;
  onPress: () => void;
}

/** One account of the list, with what is wrong with it. */
export function UserCard({ user, onPress }: UserCardProps) {
  const { role, division, email, level, levelNumber, lastActive, currentShift, profilePhoto } = user;
  const name = nameOf(user) || 'Unnamed';
  const { width } = useWindowDimensions();
  const isTight = useIsTextLarge() || width < 340;
  const levelBadge = level !== '' && <Badge label={`L${levelNumber}`} accessibilityLabel={level} />;
  return (
    <TouchableCard onPress={onPress}>
      <Row gap={12}>
        <View>
          <PersonPicture name={name} avatarUrl={profilePhoto} lastSeenAt={lastActive} size={44} />
          {currentShift && !isOnline(lastActive) && <OnlineDot size={11} color="alert" />}
        </View>
        <Column fill gap={2}>
          <Row wrap gap="xs">
            <Text shrink weight="semiBold" numberOfLines={isTight ? undefined : 1}>
              {name}
            </Text>
            {badgesOf(user).map(([label, tone]) => (
              <Badge key={label} capitals label={label} tone={tone} />
            ))}
            {isTight && levelBadge}
          </Row>
          <Text size="label" color="textSecondary">
            {`${role || 'No role'}${division ? ` · ${division}` : ''}`}
          </Text>
          {email !== '' && (
            <Text size="note" color="textQuiet" numberOfLines={isTight ? undefined : 1}>
              {email}
            </Text>
          )}
        </Column>
        {!isTight && (
          <>
            {levelBadge}
            <Icon name="chevron-forward" color="textQuiet" />
          </>
        )}
      </Row>
    </TouchableCard>
  );
}

function badgesOf(user: AdminUserListItem): [label: string, tone: BadgeTone][] {
  const badges: [boolean, string, BadgeTone][] = [
    [user.disabled, 'Disabled', 'danger'],
    [user.hasUnverifiedTraining, 'Review', 'warning'],
    [user.missingRole, 'No Role', 'danger'],
    [user.missingHomeState, 'No State', 'danger'],
  ];
  return badges.flatMap(([applies, label, tone]) => (applies ? [[label, tone]] : []));
}
