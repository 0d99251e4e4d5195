/*
 * Shows an override that is already recorded and lets the provider finish or go back to asking the
 * guardian. The consent record and both callbacks come from the parent, while the time zone comes
 * from the chart context. A row appears only when the record has something for it, so a waiver
 * without a reason or time still renders.
 */
import type { GuardianConsent } from '@/api/charts/guardians';
import { hasDeclinedBefore } from '@/api/charts/rules/guardianState';
import { Column } from '@/components/basics/Box';
import { Button } from '@/components/basics/Button';
import { Notice } from '@/components/states/Notice';
import { useChart } from '@/contexts/charts/ChartProvider';
import { formatTime24WithTz } from '@/lib/time/time24';

import { AuthRow, AuthRows } from './AuthRow';

interface OverrideOnFileProps {
  /**
   * The name beside a declined answer is read from `earlier`, not from the waiver itself. Without
   * a name the row says just "Declined treatment", with no empty parentheses.
   */
  waiver: GuardianConsent;
  onStartOver: () => void;
  onDone: () => void;
}

/** A provider has decided to go on without the guardian's consent. The guardian can still be asked. */
export function OverrideOnFile({ waiver, onStartOver, onDone }: OverrideOnFileProps) {
  const { eventTimeZone } = useChart();
  return (
    <>
      <Notice
        icon="shield-half"
        color="alert"
        title="Override on File"
        message="This patient may be discharged without guardian authorization."
      />
      <AuthRows>
        {hasDeclinedBefore(waiver) && (
          <AuthRow
            label="Guardian's answer"
            value={`Declined treatment${waiver.earlier?.guardianName ? ` (${waiver.earlier.guardianName})` : ''}`}
            positive={false}
          />
        )}
        {waiver.waiverReason && <AuthRow label="Reason" value={waiver.waiverReason} />}
        {waiver.completedAt && (
          <AuthRow label="Recorded at" value={formatTime24WithTz(waiver.completedAt, eventTimeZone)} />
        )}
      </AuthRows>
      <Column gap="sm" style={{ marginTop: 'auto' }}>
        <Button label="Done" onPress={onDone} />
        <Button kind="secondary" label="Ask the guardian after all" onPress={onStartOver} />
      </Column>
    </>
  );
}
