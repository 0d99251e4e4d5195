/*
 * Shows one signed completion, loaded by the id in the route. The screen passes the loaded record
 * down to a status banner and a details block, and adds the follow-up buttons only while the
 * provider's signature is the latest step. Until there is a record, the same loaded state feeds
 * the placeholder for loading, failure or a missing record. The parts below the screen hold no
 * copy of the record, so a refresh redraws them from the new data.
 */
import { inserviceRecord, requestSupervisorSignoff, type InserviceCompletion } from '@/api/inservices';
import { Button } from '@/components/basics/Button';
import { Card } from '@/components/basics/Card';
import { Icon } from '@/components/basics/Icon';
import { Section } from '@/components/basics/SectionTitle';
import { Text } from '@/components/basics/Text';
import { useSending } from '@/components/forms/useSending';
import { ListRow } from '@/components/lists/ListRow';
import { RowGroup } from '@/components/lists/RowGroup';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { SignatureDisplay } from '@/components/signature/SignatureDisplay';
import { EmptyState } from '@/components/states/EmptyState';
import { NotLoaded } from '@/components/states/NotLoaded';
import { useLoaded } from '@/contexts/data/useLoaded';
import type { ScreenProps } from '@/lib/navigation/routes';
import { formatLogTimestamp24 } from '@/lib/time/time24';
import { attempt } from '@/services/attempt';
import { openOver } from '@/services/openOver';

import type { AdminRoutes } from '../routes';
import { looksOf } from './statusLooks';

/** One document that the user has signed, and who has signed it after them. */
export function InServiceRecordScreen({ route, navigation }: ScreenProps<AdminRoutes, 'InServiceRecord'>) {
  // ReferenceScreen passes a slug only for a document that is still active. Without one, onReview
  // below stays undefined and NextSteps leaves out its review button, so nobody is led to a
  // document that can't be opened for signing.
  const { completionId, inserviceSlug } = route.params;
  const loaded = useLoaded(inserviceRecord(completionId));
  // Only data, refresh and isRefreshing are needed by name; the whole loaded object is kept as
  // well, because NotLoaded takes all of it to choose what to show.
  const { data: record, refresh, isRefreshing } = loaded;
  return (
    <Screen
      header={<ScreenHeader title="Completion Record" onBack={navigation.goBack} />}
      refresh={refresh}
      isRefreshing={isRefreshing}
    >
      {record ? (
        <>
          <StatusBanner status={record.status} />
          <RecordDetails record={record} />
          {record.status === 'completed_provider_signed' && (
            <NextSteps
              completionId={record.id}
              onReview={
                inserviceSlug ? () => navigation.navigate('InServiceWizard', { inserviceSlug }) : undefined
              }
            />
          )}
        </>
      ) : (
        <NotLoaded {...loaded} empty={<EmptyState icon="alert-circle-outline" title="Record not found." />} />
      )}
    </Screen>
  );
}

function StatusBanner({ status }: { status: string }) {
  // A status that has no entry in the table still gets a banner: its raw text becomes the title,
  // with a question mark icon and a muted color.
  const { title, icon, color } = looksOf(status);
  return (
    <Card isRow border={color} gap="md">
      <Icon name={icon} size={28} color={color} />
      <Text fill size="heading" weight="bold">
        {title}
      </Text>
    </Card>
  );
}

/**
 * Rows and blocks that depend on a later step appear only once their value exists. A record
 * without a supervisor shows the four fixed rows: provider, certification, completion time and
 * version.
 */
function RecordDetails({ record }: { record: InserviceCompletion }) {
  // The joined document can be absent, in which case the title falls back to "In-Service" and the
  // PDF button is left out. The assertion on pdfUrl in the press handler is needed because
  // TypeScript doesn't carry the check around the button into a callback.
  const { inservice, supervisorName, supervisorSignedAt, signatureData } = record;
  return (
    <>
      <RowGroup title={inservice?.title ?? 'In-Service'}>
        <ListRow title="Provider" value={record.providerName} />
        <ListRow title="Certification" value={record.certificationLevel} />
        <ListRow title="Completed" value={formatLogTimestamp24(record.completedAt)} />
        <ListRow title="Version" value={`v${record.version}`} />
        {supervisorName && <ListRow title="Supervisor" value={supervisorName} />}
        {supervisorSignedAt && (
          <ListRow title="Supervisor Signed" value={formatLogTimestamp24(supervisorSignedAt)} />
        )}
      </RowGroup>
      {signatureData && (
        <Section title="Provider Signature">
          <SignatureDisplay data={signatureData} height={120} />
        </Section>
      )}
      {inservice?.pdfUrl && (
        <Button
          kind="secondary"
          icon="document-text-outline"
          label="View Full PDF Document"
          onPress={() => void attempt(() => openOver(inservice.pdfUrl!), { failureTitle: 'Could not open' })}
        />
      )}
    </>
  );
}

/**
 * Rendered only for the status completed_provider_signed, so a record already awaiting or holding
 * the supervisor's signature doesn't offer the request again.
 */
function NextSteps({ completionId, onReview }: { completionId: string; onReview?: () => void }) {
  const { isSending, run } = useSending();
  // Goes through run, which supplies isSending for the button's busy state and shows the failure
  // text, so the press handler can drop the promise with void.
  const request = () =>
    run(() => requestSupervisorSignoff(completionId), {
      failureTitle: 'Error',
      failureMessage: 'Failed to request signoff.',
      success: () => ['Requested', 'Supervisor signoff has been requested.'],
    });
  return (
    <>
      <Button
        icon="send"
        label="Request Supervisor Signoff"
        busy={isSending}
        onPress={() => void request()}
      />
      {onReview && (
        <Button kind="secondary" icon="refresh" label="Review Document Again" onPress={onReview} />
      )}
    </>
  );
}
