/*
 * Lists the reports that await confirmation and hands the one pressed to the parent through
 * onReview; approval itself happens elsewhere. The reports come from the shared home reads, so the
 * card follows that data and holds no copy. Its only state is which call it was opened during, and
 * this decides between a one-line bar and the full list of rows.
 */
import { useState } from 'react';

import type { ReportConfirmationRequest } from '@/api/home/reportConfirmations';
import { Badge } from '@/components/basics/Badge';
import { Column, Row } from '@/components/basics/Box';
import { Icon } from '@/components/basics/Icon';
import { IconDisc } from '@/components/basics/IconDisc';
import { Text } from '@/components/basics/Text';
import { Touchable } from '@/components/basics/Touchable';
import { TextRoom } from '@/components/basics/TextRoom';
import { WholeWords } from '@/components/basics/WholeWords';
import { useOwnCall } from '@/contexts/crew/ActiveAssignmentProvider';
import { useLoaded } from '@/contexts/data/useLoaded';
import { tint } from '@/theme/tint';

import { useHomeReads } from '../cards/homeReads';
import { formatPeriod } from './ConfirmationModal';

const AMBER = '#FAB515';

interface CardProps {
  onReview: (report: ReportConfirmationRequest) => void;
}

/** Reports that tell of a death, for those who run events to check before they go out. */
export function PendingReportConfirmationsCard({ onReview }: CardProps) {
  // Until the reports have loaded, the list counts as empty, so the card stays away instead of
  // showing a loading state.
  const { data: reports = [] } = useLoaded(useHomeReads().reports);
  const call = useOwnCall();
  // Holds the id of the call, not a plain yes or no: once another call comes in, the ids differ
  // and the card folds up again by itself.
  const [openedDuring, setOpenedDuring] = useState<string | null>(null);
  // Has to stay below the hooks, since React needs the same hooks to run on every render.
  if (reports.length === 0) return null;
  // Both forms of the card use this: the bar as it stands, the full card with " before sending"
  // after it.
  const title =
    reports.length === 1
      ? '1 report needs your confirmation'
      : `${reports.length} reports need your confirmation`;
  const frame = { background: tint(AMBER, '10'), border: tint(AMBER, '40'), radius: 'lg' } as const;

  // A crew on a call looks for the call, which stands below this card. So the card takes little room.
  if (call && openedDuring !== call.id) {
    return (
      <Touchable aria-expanded={false} onPress={() => setOpenedDuring(call.id)}>
        <Row gap="sm" padX="md" padY="sm" {...frame}>
          <Icon name="warning" color="alert" />
          <Text fill size="label" weight="semiBold" maxFontSizeMultiplier={1.3}>
            {title}
          </Text>
          <Icon name="chevron-down" color="textQuiet" />
        </Row>
      </Touchable>
    );
  }
  return (
    <Column pad="md" gap="sm" {...frame}>
      <Row gap={12} align="start">
        <IconDisc icon="warning" color="alert" size={44} />
        <Column fill gap={2}>
          <WholeWords size="action" weight="bold">
            {`${title} before sending`}
          </WholeWords>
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

/**
 * The no-break space keeps the number and "deceased" on one line when the text wraps.
 */
function ReportRow({ report, onPress }: { report: ReportConfirmationRequest; onPress: () => void }) {
  return (
    <Touchable onPress={onPress} style={{ minHeight: 56 }}>
      <Row wrap gap="sm">
        <TextRoom gap={2} least={150}>
          <Text weight="semiBold">{report.eventName}</Text>
          <Text size="label" color="textSecondary">
            {`${formatPeriod(report)}  ·  ${report.autoDeceasedCount}\u00a0deceased`}
          </Text>
        </TextRoom>
        <Badge capitals label="Review" tone={AMBER} />
      </Row>
    </Touchable>
  );
}
