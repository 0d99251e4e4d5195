import { DRUG_CATEGORIES, type RecreationalDrug } from '@/api/charts/recreationalDrugs';

interface DrugSection {
  title: string;
  data: RecreationalDrug[];
}

/** The drugs that the search finds, by category. */
export function drugSections(drugs: readonly RecreationalDrug[], search: string): DrugSection[] {
  const text = search.trim().toLowerCase();
  const found = drugs.filter(({ name, streetNames }) =>
    [name, ...streetNames].some((one) => one.toLowerCase().includes(text)),
  );
  return DRUG_CATEGORIES.map(({ key, sectionTitle }) => ({
    title: sectionTitle,
    data: found.filter(({ category }) => category === key),
  })).filter(({ data }) => data.length > 0);
}

/** Says why a drug was found whose own name doesn't tell. */
export function matchingStreetName({ name, streetNames }: RecreationalDrug, search: string): string | null {
  const text = search.trim().toLowerCase();
  const found = text && streetNames.find((street) => street.toLowerCase().includes(text));
  return found && found.toLowerCase() !== name.toLowerCase() ? found : null;
}
