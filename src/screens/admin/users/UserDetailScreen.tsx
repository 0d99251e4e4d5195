import {
  account,
  adminUpdateUser,
  nameOf,
  sendPasswordReset,
  workplace,
  type AdminUserDetail,
} from '@/api/accounts/accounts';
import { Avatar } from '@/components/basics/Avatar';
import { Badge } from '@/components/basics/Badge';
import { Column, Row } from '@/components/basics/Box';
import { Card } from '@/components/basics/Card';
import { Icon, type IconName } from '@/components/basics/Icon';
import { IconText } from '@/components/basics/IconText';
import { Text } from '@/components/basics/Text';
import { WholeWords } from '@/components/basics/WholeWords';
import { isOnline } from '@/components/conversation/people';
import { useSending } from '@/components/forms/useSending';
import { ListRow } from '@/components/lists/ListRow';
import { RowGroup } from '@/components/lists/RowGroup';
import { Columns } from '@/components/screen/Columns';
import { FRAME_WIDTHS } from '@/components/screen/frameWidths';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { NotLoaded } from '@/components/states/NotLoaded';
import { useLoaded } from '@/contexts/data/useLoaded';
import { useServerNow } from '@/contexts/data/useServerNow';
import type { ScreenProps } from '@/lib/navigation/routes';
import { formatPhoneNumber } from '@/lib/text/phoneNumber';
import { formatDayLocally } from '@/lib/time/days';
import { formatShortAge } from '@/lib/time/relativeTime';
import { showAlert } from '@/services/alert';
import { askFirst } from '@/services/ask';

import type { AdminRoutes } from '../routes';
import { forPeopleManagers } from './access';
import { TrainingReviews } from './TrainingReviews';

export const UserDetailScreen = forPeopleManagers(UserDetails);

/** Shows managers what they need to know about a person. */
function UserDetails({ route, navigation }: ScreenProps<AdminRoutes, 'UserDetail'>) {
  const { userId } = route.params;
  const loaded = useLoaded(account(userId));
  const { data: user } = loaded;
  return (
    <Screen
      {...loaded}
      maxWidth={FRAME_WIDTHS.wide}
      header={<ScreenHeader title="User Details" onBack={navigation.goBack} />}
    >
      {user ? (
        <Columns most={2}>
          <Column gap="md">
            <UserInfoHeader user={user} />
            {user.currentShift && <CurrentShiftWidget shiftId={user.currentShift} />}
            <RowGroup>
              <ListRow
                icon="create-outline"
                title="Edit User Details"
                onPress={() => navigation.navigate('EditUser', { userId })}
              />
              <PasswordResetRow user={user} />
            </RowGroup>
          </Column>
          <Column gap="md">
            <WhatIsMissing user={user} />
            <QuickInfo user={user} />
            <TrainingReviews title="Training Review" userId={userId} />
          </Column>
        </Columns>
      ) : (
        <NotLoaded {...loaded} failedTitle="Failed to load user details." />
      )}
    </Screen>
  );
}

function UserInfoHeader({ user }: { user: AdminUserDetail }) {
  const { email, phone, role, division, level, lastActive } = user;
  const name = nameOf(user) || 'Unnamed User';
  const now = useServerNow();
  return (
    <Card align="center" pad="lg" gap="md">
      <Avatar name={name} photo={user.profilePhoto} size={88} />
      <WholeWords size="title" weight="bold" align="center" heading={2} style={{ alignSelf: 'stretch' }}>
        {name}
      </WholeWords>
      <Row wrap gap="sm" justify="center">
        {isOnline(lastActive) ? (
          <Badge icon="ellipse" tone="success" label="Online" />
        ) : (
          lastActive !== '' && <Badge label={`Last seen ${formatShortAge(lastActive, now)}`} />
        )}
        {user.disabled && <Badge tone="danger" label="Account Disabled" />}
      </Row>
      <Column gap="sm" style={{ alignSelf: 'stretch' }}>
        <Fact icon="mail-outline" text={email} />
        <Fact icon="call-outline" text={phone && formatPhoneNumber(phone)} />
        <Fact icon="medkit-outline" text={`${role || 'No role'}${division ? ` · ${division}` : ''}`} />
        <Fact icon="shield-outline" text={level} />
      </Column>
    </Card>
  );
}

function Fact({ icon, text }: { icon: IconName; text: string }) {
  if (!text) return null;
  return (
    <IconText icon={icon} selectable>
      {text}
    </IconText>
  );
}

function CurrentShiftWidget({ shiftId }: { shiftId: string }) {
  const { data, failed } = useLoaded(workplace(shiftId));
  return (
    <Card isRow border="success" gap="md">
      <Icon name="radio-button-on" size={24} color="success" />
      <Column fill gap={2}>
        <Text size="label" color="textSecondary">
          Currently checked in at
        </Text>
        <Text weight="bold">{data?.eventName ?? (failed ? 'Active Shift' : '…')}</Text>
        {data?.venueName && <Text size="label">{data.venueName}</Text>}
      </Column>
    </Card>
  );
}

function PasswordResetRow({ user }: { user: AdminUserDetail }) {
  const { id, email, signInEmail, signInFollows } = user;
  const { isSending, run } = useSending();
  const address = (signInFollows && email) || signInEmail;
  /** The record's e-mail address was corrected, but the person still signs in with the old one. */
  const isMoving = address !== signInEmail;
  async function send() {
    if (isMoving) await adminUpdateUser(id, { Email: address });
    await sendPasswordReset(address);
  }
  function ask() {
    if (!address) return showAlert('Error', 'This user has no email address on file.');
    const lockedOut = isMoving ? ` ${signInEmail} will no longer work for signing in.` : '';
    askFirst('Send Password Reset', `Send a password reset email to ${address}?${lockedOut}`, {
      yes: 'Send',
      isDestructive: true,
      then: () =>
        run(send, {
          failureTitle: 'Error',
          failureMessage: 'Failed to send password reset email.',
          success: () => ['Sent', `Password reset email sent to ${address}.`],
        }),
    });
  }
  return <ListRow icon="key-outline" title="Send Password Reset" disabled={isSending} onPress={ask} />;
}

function WhatIsMissing({ user: { role, homeStateName } }: { user: AdminUserDetail }) {
  if (role && homeStateName) return null;
  const message = role
    ? "This user has no home state set. They won't see shifts in their region."
    : homeStateName
      ? "This user has no primary role set. They won't appear in scheduling filters."
      : "This user has no primary role or home state set. They won't be able to see shifts or be assigned work.";
  return (
    <Card isRow border="destructive" gap="md">
      <Icon name="warning-outline" size={24} color="destructive" />
      <Column fill gap={2}>
        <Text weight="bold" color="destructive">
          Incomplete Profile
        </Text>
        <Text size="label">{message}</Text>
      </Column>
    </Card>
  );
}

function QuickInfo({ user }: { user: AdminUserDetail }) {
  const { createdDate, division, homeStateName, approvedRoles } = user;
  return (
    <RowGroup title="Quick Info">
      <ListRow
        title="Account Created"
        value={createdDate ? formatDayLocally(createdDate, '1/5/2026') : 'Unknown'}
      />
      <ListRow title="Division" value={division || 'Not set'} />
      <ListRow
        title="Home State"
        value={homeStateName || 'Not set'}
        valueColor={homeStateName ? undefined : 'destructive'}
      />
      <ListRow title="Approved Roles" value={approvedRoles.join(', ') || 'None'} />
    </RowGroup>
  );
}
