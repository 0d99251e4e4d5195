/*
 * Lists the people who care for patients at an event, with the user at the top, and hands the
 * tapped one back through `pickedProvider`. The list joins two sources: the loaded providers, and
 * an entry made from the signed-in user, which needs no loading. That is why a failed load shows a
 * banner with a retry above the list and doesn't replace the list.
 */
import { useState } from 'react';

import { eventProviders, type CareProvider } from '@/api/charts/eventProviders';
import type { AuthUser } from '@/api/session/authUser';
import { Badge } from '@/components/basics/Badge';
import { Button } from '@/components/basics/Button';
import { ChoiceList } from '@/components/lists/ChoiceList';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { EmptyState } from '@/components/states/EmptyState';
import { ErrorBanner } from '@/components/states/ErrorBanner';
import { useLoaded } from '@/contexts/data/useLoaded';
import { useAuth } from '@/contexts/session/AuthProvider';
import type { ScreenProps } from '@/lib/navigation/routes';
import { colors } from '@/theme/tokens';
import type { ChartRoutes } from '@/screens/charts/routes';
import { isNamed } from '@/lib/text/containsText';

import { pickedProvider } from './pickerResults';

/** Chooses one of those who care for patients at an event. */
export function ProviderPickerScreen({ route, navigation }: ScreenProps<ChartRoutes, 'ProviderPicker'>) {
  const { eventId, currentProviderBubbleId } = route.params;
  const { user } = useAuth();
  const [search, setSearch] = useState('');
  // Marks the current provider, or else the user. This is only a mark: nothing is handed over
  // until someone is tapped, even if the user is the one marked.
  const [chosenId, setChosenId] = useState(currentProviderBubbleId ?? user?.userId ?? '');
  // Without an event there is nothing to load. `failed` is kept out of `rest` because the list is
  // told that nothing failed, and the banner reports it instead.
  const { data, failed, ...rest } = useLoaded(eventId ? eventProviders(eventId) : null);
  // One can choose oneself even when the others can't be read.
  const providers = data ?? (failed || !eventId ? [] : undefined);

  function choose(provider: CareProvider) {
    setChosenId(provider.bubbleUserId);
    // Set before going back, so that the choice is waiting when the screen below takes it.
    pickedProvider.set({ ...provider });
    navigation.goBack();
  }

  return (
    <Screen scroll={false} header={<ScreenHeader title="Select Provider" onBack={navigation.goBack} />}>
      <ChoiceList
        {...rest}
        search={{ text: search, onChangeText: setSearch, placeholder: 'Search providers...' }}
        data={providers && offeredProviders(providers, ownEntry(user), search)}
        failed={false}
        keyOf={({ bubbleUserId }) => bubbleUserId}
        choiceOf={({ fullName, role }) => ({
          title: fullName,
          badge: role !== '' && <Badge label={role} tone={colors.hvBlue} />,
        })}
        isChosen={({ bubbleUserId }) => bubbleUserId === chosenId}
        onChoose={choose}
        empty={<EmptyState icon="people-outline" title="No providers found" />}
      >
        {failed ? (
          <ErrorBanner message="The others at this event could not be loaded.">
            <Button kind="secondary" label="Try again" busy={rest.isRefreshing} onPress={rest.refresh} />
          </ErrorBanner>
        ) : undefined}
      </ChoiceList>
    </Screen>
  );
}

function ownEntry(user: AuthUser | null): CareProvider | null {
  // No user id means no entry, since the id is what marks, compares and returns a provider.
  if (!user?.userId) return null;
  return {
    bubbleUserId: user.userId,
    supabaseUuid: user.chatUserId ?? '',
    fullName: `${user.firstName ?? ''} (Me)`.trim(),
    role: '',
  };
}

/** The providers that match the search. The user comes first, and isn't listed again below. */
function offeredProviders(
  providers: readonly CareProvider[],
  own: CareProvider | null,
  search: string,
): CareProvider[] {
  // The user is dropped by id and not by name, because the loaded entry carries the full name
  // while the own entry reads like "Ada (Me)", or just "(Me)" without a first name.
  const others = providers.filter(
    ({ bubbleUserId, fullName, role }) =>
      bubbleUserId !== own?.bubbleUserId && isNamed([fullName, role], search),
  );
  // The own entry is subject to the search as well, so it disappears when its name doesn't match.
  return own && isNamed([own.fullName], search) ? [own, ...others] : others;
}
