import { useState } from 'react';

import {
  searchUsers,
  userPages,
  userStats,
  type AdminUserListItem,
  type Category,
  type UserSearchFilters,
} from '@/api/accounts/accounts';
import { Column, Row } from '@/components/basics/Box';
import { IconButton } from '@/components/basics/IconButton';
import { RemovableChip } from '@/components/basics/RemovableChip';
import { Text } from '@/components/basics/Text';
import { SearchField } from '@/components/fields/SearchField';
import { useSearch } from '@/components/fields/useSearch';
import { LoadedList } from '@/components/lists/LoadedList';
import { useColumns } from '@/components/screen/Columns';
import { FRAME_WIDTHS } from '@/components/screen/frameWidths';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { EmptyState } from '@/components/states/EmptyState';
import { ErrorState } from '@/components/states/ErrorState';
import { useLoaded } from '@/contexts/data/useLoaded';
import { usePages } from '@/contexts/data/usePages';
import { useHideSharedHeader } from '@/contexts/shell/useAppHeader';
import type { ScreenProps } from '@/lib/navigation/routes';
import { countOf } from '@/lib/text/countOf';

import type { AdminTools } from '../routes';
import { forPeopleManagers } from './access';
import { UserCard } from './UserCard';
import { UserFilterPanel } from './UserFilterPanel';
import { UserStatsBar } from './UserStatsBar';

const MOST_FOUND = 50;

export const UserManagementScreen = forPeopleManagers(StaffDirectory);

/** Finds people by name, e-mail address or phone number, or lists those of one category. */
function StaffDirectory({ navigation }: ScreenProps<AdminTools, 'UserManagement'>) {
  useHideSharedHeader();
  const [query, setQuery] = useState('');
  const [category, setCategory] = useState<Category | null>(null);
  const [filters, setFilters] = useState<UserSearchFilters>({});
  const [isPanelOpen, setPanelOpen] = useState(false);
  const isSearching = query.trim() !== '';

  function list(next: Category | null) {
    setCategory(next);
    setFilters(next ? { [next]: true } : {});
    setPanelOpen(false);
  }

  const open = ({ id }: AdminUserListItem) => navigation.navigate('UserDetail', { userId: id });
  return (
    <Screen
      scroll={false}
      maxWidth={FRAME_WIDTHS.wide}
      header={
        <ScreenHeader
          title="User Management"
          onBack={navigation.goBack}
          rightIcon="person-add-outline"
          rightLabel="Add contractor"
          onRightPress={() => navigation.navigate('AddContractor')}
        />
      }
    >
      <Row gap="sm" padX="md" style={{ paddingTop: 12 }}>
        <Column fill>
          <SearchField
            placeholder="Search by name..."
            value={query}
            onChangeText={(text) => {
              setQuery(text);
              if (text.trim() && category) list(null);
            }}
          />
        </Column>
        {category && !isSearching && (
          <IconButton
            icon="options-outline"
            label={isPanelOpen ? 'Hide filters' : 'Show filters'}
            color={isPanelOpen ? 'primaryContrast' : 'iconPrimary'}
            background={isPanelOpen ? 'primary' : 'surface'}
            onPress={() => setPanelOpen(!isPanelOpen)}
          />
        )}
      </Row>
      {isSearching ? (
        <Found query={query.trim()} onOpen={open} />
      ) : (
        <People category={category} filters={filters} onList={list} onOpen={open}>
          {isPanelOpen && (
            <UserFilterPanel
              filters={filters}
              onFiltersChange={setFilters}
              onClearFilters={() => list(null)}
            />
          )}
          <FilterChips filters={filters} category={category} onChange={setFilters} />
        </People>
      )}
    </Screen>
  );
}

interface FoundProps {
  query: string;
  onOpen: (user: AdminUserListItem) => void;
}

function Found({ query, onOpen }: FoundProps) {
  const search = useSearch(query, async (text) => [await searchUsers({ query: text }, 0, MOST_FOUND)]);
  const columns = useColumns();
  const page = search.rows[0];
  const users = page?.users.filter(({ id }) => id !== '');
  if (search.hasFailed) {
    return (
      <ErrorState
        title="Search failed"
        message="Check your connection and try again."
        onRetry={search.searchAgain}
      />
    );
  }
  return (
    <LoadedList
      data={users ?? (query.length < 2 ? [] : undefined)}
      failed={false}
      isRefreshing={false}
      refresh={search.searchAgain}
      columns={columns}
      isDense
      maxWidth={FRAME_WIDTHS.wide}
      keyOf={({ id }) => id}
      renderItem={(user) => <UserCard user={user} onPress={() => onOpen(user)} />}
      empty={
        query.length < 2 ? (
          <EmptyState icon="search" title="Type at least 2 characters to search" />
        ) : (
          <EmptyState
            icon="search"
            title={`No results for "${query}"`}
            message="Try a different name, email, or phone number"
          />
        )
      }
    >
      {page && page.count > 0 ? (
        <Text size="label" color="textSecondary" aria-live="polite">
          {search.isSearching ? 'Searching...' : foundOf(page.users.length, page.count)}
        </Text>
      ) : undefined}
    </LoadedList>
  );
}

function foundOf(shown: number, all: number): string {
  if (all > shown) return `Showing ${shown} of ${all} matches — keep typing to narrow`;
  return countOf(shown, 'result');
}

interface PeopleProps {
  category: Category | null;
  filters: UserSearchFilters;
  onList: (category: Category | null) => void;
  onOpen: (user: AdminUserListItem) => void;
  children: React.ReactNode;
}

/** The cards of all categories, or the people of one. */
function People({ category, filters, onList, onOpen, children }: PeopleProps) {
  const stats = useLoaded(userStats);
  const people = usePages(category ? userPages(filters) : null);
  const columns = useColumns();
  function refresh() {
    stats.refresh();
    if (category) people.refresh();
  }
  const count = people.data?.length ?? 0;
  return (
    <LoadedList
      {...people}
      data={category ? people.data : []}
      failed={category ? people.failed : stats.failed}
      isRefreshing={stats.isRefreshing || people.isRefreshing}
      refresh={refresh}
      columns={columns}
      isDense
      maxWidth={FRAME_WIDTHS.wide}
      keyOf={({ id }) => id}
      renderItem={(user) => <UserCard user={user} onPress={() => onOpen(user)} />}
      empty={
        category ? (
          <EmptyState
            icon="people-outline"
            title="No users found"
            message="Try adjusting your search or filters"
          />
        ) : (
          <EmptyState
            icon="search"
            title="Search or tap a category"
            message="Use the search bar to find users by name or email, or tap a stat card above to browse."
          />
        )
      }
    >
      <Column gap="md">
        <UserStatsBar
          stats={stats.data}
          activeFilter={category}
          collapsed={category !== null}
          onStatPress={(key) => onList(key === category ? null : key)}
        />
        {category && children}
        {category && people.data && (
          <Text size="label" color="textSecondary">
            {`${count}${people.loadMore ? '+' : ''} user${count === 1 ? '' : 's'}`}
          </Text>
        )}
      </Column>
    </LoadedList>
  );
}

interface FilterChipsProps {
  filters: UserSearchFilters;
  category: Category | null;
  onChange: (filters: UserSearchFilters) => void;
}

/** What narrows the list besides its category, which has a row of its own. */
function FilterChips({ filters, category, onChange }: FilterChipsProps) {
  const { status, checkedIn, role, division, levelNumber, homeState } = filters;
  const chips: [keyof UserSearchFilters, string | false | undefined][] = [
    ['status', status === 'active' ? 'Active Only' : status === 'inactive' && 'Inactive Only'],
    ['checkedIn', category !== 'checkedIn' && checkedIn && 'Checked In'],
    ['role', role],
    ['division', division],
    ['levelNumber', levelNumber ? `Level ${levelNumber}+` : undefined],
    ['homeState', homeState],
  ];
  const shown = chips.filter(([, label]) => label);
  if (shown.length === 0) return null;
  return (
    <Row wrap gap="sm">
      {shown.map(([key, label]) => (
        <RemovableChip
          key={key}
          label={label as string}
          onRemove={() => onChange({ ...filters, [key]: undefined })}
        />
      ))}
    </Row>
  );
}
