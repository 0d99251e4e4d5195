import { pendingReports, type ReportConfirmationRequest } from '@/api/home/reportConfirmations';
import { Badge } from '@/components/basics/Badge';
import { Column, Row } from '@/components/basics/Box';
import { IconDisc } from '@/components/basics/IconDisc';
import { Text } from '@/components/basics/Text';
import { Touchable } from '@/components/basics/Touchable';
import { useLoaded } from '@/contexts/data/useLoaded';
import { useAuth } from '@/contexts/session/AuthProvider';
import { tint } from '@/theme/tint';

import { formatPeriod } from './ConfirmationModal';

const AMBER = '#FAB515';
const RUNS_EVENTS_FROM = 3;

interface CardProps {
  onReview: (report: ReportConfirmationRequest) => void;
}

/** Reports that tell of a death, for those who run events to check before they go out. */
export function PendingReportConfirmationsCard({ onReview }: CardProps) {
  const { userProfile: profile } = useAuth();
  const runsEvents =
    profile && (profile.scheduling || profile.eventOps || profile.levelNumber >= RUNS_EVENTS_FROM);
  const { data: reports = [] } = useLoaded(runsEvents ? pendingReports : null);
  if (reports.length === 0) return null;
  return (
    <Column background={tint(AMBER, '10')} border={tint(AMBER, '40')} radius="lg" pad="md" gap="sm">
      <Row gap={12} align="start">
        <IconDisc icon="warning" color="alert" size={44} />
        <Column fill gap={2}>
          <Text size="action" weight="bold">
            {reports.length === 1
              ? '1 report needs your confirmation before sending'
              : `${reports.length} reports need your confirmation before sending`}
          </Text>
          <Text size="label" color="textSecondary">
            Auto-pulled deceased count is greater than zero — review and approve to send.
          </Text>
        </Column>
      </Row>
      {reports.map((report) => (
        <ReportRow key={report.id} report={report} onPress={() => onReview(report)} />
      ))}
    </Column>
  );
}

function ReportRow({ report, onPress }: { report: ReportConfirmationRequest; onPress: () => void }) {
  return (
    <Touchable onPress={onPress} style={{ minHeight: 56 }}>
      <Row gap="sm">
        <Column fill gap={2}>
          <Text weight="semiBold">{report.eventName}</Text>
          <Text size="label" color="textSecondary">
            {`${formatPeriod(report)}  ·  ${report.autoDeceasedCount} deceased`}
          </Text>
        </Column>
        <Badge capitals label="Review" tone={AMBER} />
      </Row>
    </Touchable>
  );
}
