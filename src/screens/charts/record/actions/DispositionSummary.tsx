/*
 * Lists when a patient left and the answers that belong to the disposition. The stored value is
 * mapped to a key, the key selects the fields, and fields without a value are dropped. Nothing is
 * rendered if the value has no key or no field is left.
 */
import type { NativeChart } from '@/api/charts/chart';
import {
  DISPOSITION_LABELS,
  dispositionEntry,
  dispositionInWords,
  NEEDED,
} from '@/api/charts/rules/closeOut';
import { displayDisposition, dispositionKeyForValue } from '@/api/charts/rules/dispositions';
import { Column } from '@/components/basics/Box';
import { Text } from '@/components/basics/Text';
import { RowGroup } from '@/components/lists/RowGroup';
import { useChart } from '@/contexts/charts/ChartProvider';

import { useMomentOf } from '../../entry/useMomentOf';

/** How and when a patient was released, refused, walked off or died. */
export function DispositionSummary({ chart }: { chart: NativeChart }) {
  const { eventTimeZone } = useChart();
  const momentOf = useMomentOf();
  const stored = dispositionKeyForValue(chart.disposition);
  if (!stored) return null;
  // A fast-track chart borrows the fields of a discharge, while the title still comes from the
  // stored value.
  const key = stored === 'FAST_TRACK' ? 'DISCHARGE' : stored;
  const leftAt = chart.dispositionAt ?? chart.dischargeTime;
  const written = {
    ...dispositionInWords(dispositionEntry(chart, key, ''), eventTimeZone),
    at: leftAt && momentOf(leftAt),
  };
  // Going by the key's own list keeps answers from an earlier disposition hidden, such as the
  // narrative of a walk-off after the patient has come back and refused care.
  const told = (['at', ...NEEDED[key]] as const).filter((name) => written[name]);
  if (told.length === 0) return null;
  return (
    <RowGroup title={displayDisposition(chart.disposition)}>
      <Column pad="md" gap="md">
        {told.map((name) => (
          <Column key={name} accessible gap={2}>
            <Text size="note" color="textSecondary">
              {DISPOSITION_LABELS[name]}
            </Text>
            <Text>{written[name]}</Text>
          </Column>
        ))}
      </Column>
    </RowGroup>
  );
}
