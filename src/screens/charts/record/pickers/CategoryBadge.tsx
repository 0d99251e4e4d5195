import { DRUG_CATEGORIES } from '@/api/charts/recreationalDrugs';
import { Badge } from '@/components/basics/Badge';
import { colors } from '@/theme/tokens';

export function CategoryBadge({ category }: { category: string }) {
  const { color, label } = looksOf(category);
  return <Badge label={label} tone={color} />;
}

/** A category that the app doesn't know shows under its stored name. */
export function looksOf(category: string): { color: `#${string}`; label: string } {
  return DRUG_CATEGORIES.find(({ key }) => key === category) ?? { color: colors.hvRed, label: category };
}
