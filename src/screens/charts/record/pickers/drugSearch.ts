import { DRUG_CATEGORIES, type RecreationalDrug } from '@/api/charts/recreationalDrugs';

/** The drugs that the search finds, by category. */
export function foundDrugs(drugs: readonly RecreationalDrug[], search: string): RecreationalDrug[] {
  const text = search.trim().toLowerCase();
  const found = drugs.filter(({ name, streetNames }) =>
    [name, ...streetNames].some((one) => one.toLowerCase().includes(text)),
  );
  return DRUG_CATEGORIES.flatMap(({ key }) => found.filter(({ category }) => category === key));
}

export const headingOfDrug = ({ category }: RecreationalDrug): string =>
  DRUG_CATEGORIES.find(({ key }) => key === category)!.sectionTitle;

/** The street name that matches the search. It explains why a drug with another name was found. */
export function matchingStreetName({ name, streetNames }: RecreationalDrug, search: string): string | null {
  const text = search.trim().toLowerCase();
  const found = text && streetNames.find((street) => street.toLowerCase().includes(text));
  return found && found.toLowerCase() !== name.toLowerCase() ? found : null;
}
