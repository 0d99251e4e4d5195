import {
  addVenueAuthorizedUser,
  authorizedPeople,
  removeVenueAuthorizedUser,
  searchPersonnel,
  type AuthorizedPerson,
} from '@/api/venues/restriction';
import { IconButton } from '@/components/basics/IconButton';
import { Section } from '@/components/basics/SectionTitle';
import { Text } from '@/components/basics/Text';
import { PersonPicture } from '@/components/conversation/PersonPicture';
import { ListRow } from '@/components/lists/ListRow';
import { RowGroup } from '@/components/lists/RowGroup';
import { UserSearchPicker } from '@/components/people/UserSearchPicker';
import { forSchedulers } from '@/components/scheduling/forSchedulers';
import { Screen } from '@/components/screen/Screen';
import { NotLoaded } from '@/components/states/NotLoaded';
import { showAtOnce } from '@/contexts/data/showAtOnce';
import { useLoaded } from '@/contexts/data/useLoaded';
import { useAppHeader } from '@/contexts/shell/useAppHeader';
import type { ScreenProps } from '@/lib/navigation/routes';
import { attempt } from '@/services/attempt';

import type { EventRoutes } from '../routes';

/** Who may work at a restricted venue. Each change counts at once. */
export const VenueAuthorizedPersonnelScreen = forSchedulers(function Personnel({
  route,
  navigation,
}: ScreenProps<EventRoutes, 'VenueAuthorizedPersonnel'>) {
  const { venueBubbleId, venueName } = route.params;
  useAppHeader({ title: 'Authorized Personnel', back: navigation.goBack, action: null });
  const list = authorizedPeople(venueBubbleId);
  const loaded = useLoaded(list);
  const { data: people } = loaded;

  const without = (others: AuthorizedPerson[], id: string) => others.filter((person) => person.id !== id);
  const add = (person: AuthorizedPerson) =>
    attempt(
      () =>
        showAtOnce(
          list,
          (others) => [person, ...without(others, person.id)],
          () => addVenueAuthorizedUser(venueBubbleId, person.id),
        ),
      { failureTitle: 'Failed to add' },
    );
  const remove = ({ id }: AuthorizedPerson) =>
    attempt(
      () =>
        showAtOnce(
          list,
          (others) => without(others, id),
          () => removeVenueAuthorizedUser(venueBubbleId, id),
        ),
      { failureTitle: 'Failed to remove' },
    );

  return (
    <Screen {...loaded}>
      <Text size="heading" weight="semiBold" heading={1}>
        {venueName}
      </Text>
      {people ? (
        <>
          <UserSearchPicker
            selectedUsers={[]}
            excludeIds={people.map(({ id }) => id)}
            placeholder="Search staff by name or email"
            search={searchPersonnel}
            noteOf={({ email }) => email}
            onSelectUser={(person) => void add(person)}
          />
          <Section title={`Authorized (${people.length})`}>
            {people.length > 0 ? (
              <RowGroup>
                {people.map((person) => (
                  <ListRow
                    key={person.id}
                    left={<PersonPicture name={person.displayName} avatarUrl={person.avatarUrl} size={40} />}
                    title={person.displayName}
                    subtitle={person.email}
                    right={
                      <IconButton
                        icon="close"
                        label={`Remove ${person.displayName}`}
                        color="iconSecondary"
                        onPress={() => void remove(person)}
                      />
                    }
                  />
                ))}
              </RowGroup>
            ) : (
              <Text color="textSecondary">No one is authorized yet. Search above to add staff.</Text>
            )}
          </Section>
        </>
      ) : (
        <NotLoaded {...loaded} />
      )}
    </Screen>
  );
});
