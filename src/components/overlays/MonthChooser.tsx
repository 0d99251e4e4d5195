import { useState } from 'react';

import { formatDay } from '@/lib/time/days';
import { colors } from '@/theme/tokens';

import { Column, Row } from '../basics/Box';
import { IconButton } from '../basics/IconButton';
import { Text } from '../basics/Text';
import { Touchable } from '../basics/Touchable';

const YEARS = 20;
/** Most people look for a month in the past, some for one of the next year. */
const YEARS_AHEAD = 1;

interface MonthChooserProps {
  /** Any moment of the month that shows now. */
  month: Date;
  /** Called with the first day of the chosen month. */
  onChoose: (month: Date) => void;
}

/** The short way to a month long ago, such as that of a birth: first its year, then the month. */
export function MonthChooser({ month, onChoose }: MonthChooserProps) {
  const [year, setYear] = useState<number | null>(null);
  const [lastYear, setLastYear] = useState(month.getFullYear() + YEARS_AHEAD);
  const firstYear = lastYear - YEARS + 1;

  if (year !== null) {
    return (
      <>
        <Row center style={{ minHeight: 48 }}>
          <Text size="action" weight="semiBold" aria-live="polite">
            {year}
          </Text>
        </Row>
        <Cells
          columns={3}
          cells={Array.from({ length: 12 }, (_, index) => {
            const first = new Date(year, index, 1);
            return { label: formatDay(first, 'Jan'), onPress: () => onChoose(first) };
          })}
        />
      </>
    );
  }
  return (
    <>
      <Row justify="between">
        <IconButton
          icon="chevron-back"
          label="Earlier years"
          color={colors.hvRed}
          onPress={() => setLastYear(lastYear - YEARS)}
        />
        <Text size="action" weight="semiBold" aria-live="polite">
          {firstYear} – {lastYear}
        </Text>
        <IconButton
          icon="chevron-forward"
          label="Later years"
          color={colors.hvRed}
          onPress={() => setLastYear(lastYear + YEARS)}
        />
      </Row>
      <Cells
        columns={4}
        cells={Array.from({ length: YEARS }, (_, index) => {
          const shown = firstYear + index;
          return { label: String(shown), onPress: () => setYear(shown) };
        })}
      />
    </>
  );
}

interface CellsProps {
  columns: number;
  cells: { label: string; onPress: () => void }[];
}

const Cells = ({ columns, cells }: CellsProps) => (
  <Row wrap padY="sm">
    {cells.map(({ label, onPress }) => (
      <Column key={label} pad={2} style={{ width: `${100 / columns}%` }}>
        <Touchable onPress={onPress} style={{ minHeight: 56 }}>
          <Text weight="medium" align="center" maxFontSizeMultiplier={1.6}>
            {label}
          </Text>
        </Touchable>
      </Column>
    ))}
  </Row>
);
