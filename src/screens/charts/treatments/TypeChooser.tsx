/*
 * Shows the loaded treatment types as tappable rows under a BLS and an ALS heading and hands the
 * tapped type to the caller. Nothing is kept here: the choice goes straight out through
 * `onChoose`.
 */
import { treatmentTypes, type TreatmentType } from '@/api/charts/treatments';
import { Column } from '@/components/basics/Box';
import type { IconName } from '@/components/basics/Icon';
import { SectionTitle } from '@/components/basics/SectionTitle';
import { ListRow } from '@/components/lists/ListRow';
import { RowGroup } from '@/components/lists/RowGroup';
import { Columns } from '@/components/screen/Columns';
import { NotLoaded } from '@/components/states/NotLoaded';
import { useLoaded } from '@/contexts/data/useLoaded';
import { colors } from '@/theme/tokens';

/**
 * The order here is the order on screen. `level` must equal the `level` of a loaded type exactly,
 * because a type with another value falls through both filters and gets no row.
 */
const LEVELS = [
  { level: 'BLS', color: 'textSecondary' },
  { level: 'ALS', color: colors.hvRed },
] as const;

/** The types of treatment, basic life support before advanced. */
export function TypeChooser({ onChoose }: { onChoose: (type: TreatmentType) => void }) {
  const loaded = useLoaded(treatmentTypes);
  const { data } = loaded;
  // This return must stay ahead of the list, which filters `data` without checking it again.
  if (!data) return <NotLoaded {...loaded} />;
  return (
    <Columns most={2}>
      {LEVELS.map(({ level, color }) => (
        <Column key={level} gap="sm">
          <SectionTitle title={level} color={color} />
          <RowGroup>
            {data
              .filter((type) => type.level === level)
              .map((type) => (
                <ListRow
                  key={type.key}
                  icon={type.icon as IconName}
                  iconColor={color}
                  title={type.name}
                  onPress={() => onChoose(type)}
                />
              ))}
          </RowGroup>
        </Column>
      ))}
    </Columns>
  );
}
