import { formatDay } from '@/lib/time/days';
import { fetchEvents } from '@/api/events/search';
import { searchProjects } from '@/api/projects/search';
import { searchStaff, type StaffMember } from '@/api/staff';
import { searchVenues } from '@/api/venues/directory';
import type { SearchPickerItem } from '@/components/editors/searchResult';

import type { EditorRoutes } from './routes';

type Search = EditorRoutes['SearchPicker'];
type SearchType = Search['searchType'];

const MAX_ROWS = 20;

/** What the server or the venue directory answers to a text, as rows of the picker. States are all on the phone. */
export const searches: Record<
  Exclude<SearchType, 'state'>,
  (text: string, search: Search) => Promise<SearchPickerItem[]>
> = {
  async venue(text, { filterState }) {
    const venues = await searchVenues(text, MAX_ROWS, filterState);
    return venues.map(({ id, name, address, timeZone }) => ({
      id,
      name,
      subtitle: address || undefined,
      timeZone,
    }));
  },

  async event(text, { includePastEvents }) {
    const events = await fetchEvents({
      search: text,
      endsAfter: includePastEvents ? undefined : new Date(),
      limit: MAX_ROWS,
    });
    return events.map(({ eventId, eventName, startDate }) => ({
      id: eventId,
      name: eventName ?? 'Unnamed Event',
      subtitle: startDate ? formatDay(startDate, 'Jan 5, 2026') : undefined,
    }));
  },

  staff: async (text) => tellApart((await searchStaff(text)).map((person) => staffItem(person, false))),

  async project(text) {
    const projects = await searchProjects(text);
    return projects.map(({ id, project_number, project_name, client_name, state_abbr }) => ({
      id: id ?? '',
      name:
        state_abbr && project_number !== null ? `${state_abbr}-${project_number}` : project_name || id || '',
      subtitle: [project_name, client_name].filter(Boolean).join(' · ') || undefined,
    }));
  },
};

export function staffItem(
  { id, chatUserId, name, role, email }: StaffMember,
  isAuthorized: boolean,
): SearchPickerItem {
  return { id, userId: chatUserId, name, subtitle: role, role, email, isAuthorized };
}

/** Where names are the same, the e-mail address stands beside the role. */
export function tellApart(people: SearchPickerItem[]): SearchPickerItem[] {
  const names = people.map(({ name }) => name);
  const shared = new Set(names.filter((name, index) => names.indexOf(name) !== index));
  return people.map((person) =>
    shared.has(person.name)
      ? { ...person, subtitle: [person.role, person.email].filter(Boolean).join(' · ') }
      : person,
  );
}
