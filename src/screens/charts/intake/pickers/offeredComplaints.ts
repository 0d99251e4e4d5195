import type { ChiefComplaint } from '@/api/charts/complaints';

/** A complaint can stand under several headings. */
export interface OfferedComplaint extends ChiefComplaint {
  heading: string;
}

interface Used {
  recent: readonly string[];
  frequent: readonly string[];
}

/** All complaints by category, below the user's recent and the frequent ones. With a search, only those that match. */
export function offeredComplaints(
  catalogue: readonly ChiefComplaint[],
  search: string,
  { recent, frequent }: Used,
): OfferedComplaint[] {
  const text = search.trim().toLowerCase();
  if (text) return byCategory(catalogue.filter(({ label }) => label.toLowerCase().includes(text)));
  const known = new Map(catalogue.map((complaint) => [complaint.label, complaint]));
  const under = (heading: string, labels: readonly string[]) =>
    labels.flatMap((label) => known.get(label) ?? []).map((complaint) => ({ ...complaint, heading }));
  return [...under('My Recents', recent), ...under('Frequently Used', frequent), ...byCategory(catalogue)];
}

function byCategory(complaints: readonly ChiefComplaint[]): OfferedComplaint[] {
  const categories = [...new Set(complaints.map(({ category }) => category))];
  return categories.flatMap((heading) =>
    complaints.filter(({ category }) => category === heading).map((complaint) => ({ ...complaint, heading })),
  );
}
