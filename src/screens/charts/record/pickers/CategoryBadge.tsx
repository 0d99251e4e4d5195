import { DRUG_CATEGORIES } from '@/api/charts/recreationalDrugs';
import { Column } from '@/components/basics/Box';
import { Text } from '@/components/basics/Text';
import { useStatusInk } from '@/components/dispatch/useStatusInk';
import { tint } from '@/theme/tint';
import { colors } from '@/theme/tokens';

/** The kind of a drug in its colour. */
export function CategoryBadge({ category }: { category: string }) {
  const { color, label } = looksOf(category);
  const ink = useStatusInk(color);
  return (
    <Column padX={10} padY="xs" radius="sm" background={tint(color, '20')} border={tint(color, '60')}>
      <Text size="caption" weight="semiBold" color={ink}>
        {label}
      </Text>
    </Column>
  );
}

/** A category that the app doesn't know speaks for itself. */
export function looksOf(category: string): { color: `#${string}`; label: string } {
  return DRUG_CATEGORIES.find(({ key }) => key === category) ?? { color: colors.hvRed, label: category };
}
