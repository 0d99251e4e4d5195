import type { ChiefComplaint } from '@/api/charts/complaints';

interface ComplaintSection {
  title: string;
  data: ChiefComplaint[];
}

interface Used {
  recent: readonly string[];
  frequent: readonly string[];
}

/** All by category, and above them what is chosen most; or only what the search finds. */
export function complaintSections(
  catalogue: readonly ChiefComplaint[],
  search: string,
  { recent, frequent }: Used,
): ComplaintSection[] {
  const text = search.trim().toLowerCase();
  if (text) return groupByCategory(catalogue.filter(({ label }) => label.toLowerCase().includes(text)));
  const known = new Map(catalogue.map((complaint) => [complaint.label, complaint]));
  const rowsOf = (labels: readonly string[]) => labels.flatMap((label) => known.get(label) ?? []);
  return [
    { title: 'My Recents', data: rowsOf(recent) },
    { title: 'Frequently Used', data: rowsOf(frequent) },
    ...groupByCategory(catalogue),
  ].filter(({ data }) => data.length > 0);
}

function groupByCategory(complaints: readonly ChiefComplaint[]): ComplaintSection[] {
  const groups = new Map<string, ChiefComplaint[]>();
  for (const complaint of complaints) {
    groups.set(complaint.category, [...(groups.get(complaint.category) ?? []), complaint]);
  }
  return [...groups].map(([title, data]) => ({ title, data }));
}
