import { ScrollView } from 'react-native';

import { formatDuration } from '@/api/timesheets/duration';
import type { Timesheet } from '@/api/timesheets/timesheet';
import { Card } from '@/components/basics/Card';
import { showAlert } from '@/services/alert';
import { spacing } from '@/theme/tokens';

import { Column, Row } from '../basics/Box';
import { IconDisc } from '../basics/IconDisc';
import { Text } from '../basics/Text';
import { ReviewSheet, SheetButtons } from '../overlays/ReviewSheet';
import { APPROVED_COLOR } from './statusLooks';

interface ApproveConfirmSheetProps {
  visible: boolean;
  onClose: () => void;
  onConfirm: () => void;
  /** While the hours are being approved. */
  acting: boolean;
  count: number;
  /** Empty when the provider's name isn't known. */
  providerName: string;
  totalSeconds: number;
}

/** Opens the sheet, unless the hours have no end yet. */
export function askToApprove({ timeEnd }: Timesheet, open: () => void): void {
  if (timeEnd) open();
  else showAlert('No End Time', 'This timesheet has no end time. Add it before you approve.');
}

export function ApproveConfirmSheet(props: ApproveConfirmSheetProps) {
  const { visible, onClose, onConfirm, acting, count, providerName, totalSeconds } = props;
  const what = count > 1 ? `${count} entries from ` : providerName ? 'the timesheet of ' : 'the timesheet';
  return (
    <ReviewSheet visible={visible} onClose={onClose}>
      <Text size="title" weight="bold" align="center" heading={1}>
        {count > 1 ? 'Approve timesheets?' : 'Approve timesheet?'}
      </Text>
      <ScrollView style={{ flexShrink: 1 }} contentContainerStyle={{ gap: spacing.md }}>
        <Column align="center">
          <IconDisc icon="checkmark" color={APPROVED_COLOR} size={64} />
        </Column>
        <Text color="textQuiet" align="center">
          {`This will mark ${what}`}
          <Text weight="bold">{providerName}</Text>
          {' as approved. Hours will be counted toward the current payroll period.'}
        </Text>
        <Row gap={12} align="stretch">
          <Cell label="DURATION" value={formatDuration(totalSeconds)} />
          <Cell label="BILLABLE" value="Yes" color={APPROVED_COLOR} />
        </Row>
      </ScrollView>
      <SheetButtons label="Approve" acting={acting} onPress={onConfirm} onCancel={onClose} />
    </ReviewSheet>
  );
}

interface CellProps {
  label: string;
  value: string;
  color?: typeof APPROVED_COLOR;
}

const Cell = ({ label, value, color }: CellProps) => (
  <Card accessible fill gap="xs" background="card">
    <Text size="tiny" weight="semiBold" color="textQuiet">
      {label}
    </Text>
    <Text size="heading" weight="bold" color={color}>
      {value}
    </Text>
  </Card>
);
