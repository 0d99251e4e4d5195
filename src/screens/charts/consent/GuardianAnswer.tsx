import type { ReactNode } from 'react';

import type { GuardianAuthorization } from '@/api/charts/guardians';
import { Column } from '@/components/basics/Box';
import { Button } from '@/components/basics/Button';
import { Picture } from '@/components/pictures/Picture';
import { SignatureDisplay } from '@/components/signature/SignatureDisplay';
import { Notice } from '@/components/states/Notice';
import { useChart } from '@/contexts/charts/ChartProvider';
import { formatTime24WithTz } from '@/lib/time/time24';

import { AuthRow, AuthRows } from './AuthRow';
import { ConsentLabel } from './ConsentLabel';

interface GuardianAnswerProps {
  answer: GuardianAuthorization;
  onStartOver: () => void;
  onDone: () => void;
}

/** What the guardian has decided, and the proof of it. */
export function GuardianAnswer({ answer, onStartOver, onDone }: GuardianAnswerProps) {
  const { eventTimeZone } = useChart();
  const { guardianName, guardianRelationship, custodyContact, completedAt, idAttachmentUrl } = answer;
  const mayTreat = answer.authorizeTreatment === true;
  const mayTransport = answer.authorizeTransport === true;
  return (
    <>
      {mayTreat ? (
        <Notice icon="checkmark-circle" color="#22c55e" title="Authorization Complete" />
      ) : (
        <Notice icon="hand-left" color="alert" title="Guardian Declined Treatment" />
      )}
      <AuthRows>
        {guardianName && (
          <AuthRow
            label="Guardian"
            value={guardianRelationship ? `${guardianName} (${guardianRelationship})` : guardianName}
          />
        )}
        <AuthRow label="Treatment Authorized" value={mayTreat ? 'Yes' : 'No'} positive={mayTreat} />
        <AuthRow label="Transport Authorized" value={mayTransport ? 'Yes' : 'No'} positive={mayTransport} />
        {custodyContact && <AuthRow label="Custody Contact" value={custodyContact} />}
        {completedAt && <AuthRow label="Signed at" value={formatTime24WithTz(completedAt, eventTimeZone)} />}
      </AuthRows>
      {idAttachmentUrl && (
        <Proof label="Guardian ID">
          <Picture
            source={{ bucket: 'guardian-id-uploads', path: idAttachmentUrl }}
            label="The guardian's ID"
            height={220}
            fit="contain"
          />
        </Proof>
      )}
      {answer.signatureData && (
        <Proof label="Signature">
          {/* Guardians sign on white on their web page. In the app, signatures are drawn on the theme's surface. */}
          <Column background={answer.completionMethod === 'web' ? '#ffffff' : 'surface'} radius="md">
            <SignatureDisplay data={answer.signatureData} height={100} />
          </Column>
        </Proof>
      )}
      <Column gap="sm" style={{ marginTop: 'auto', paddingTop: 8 }}>
        <Button kind="done" label="Done" onPress={onDone} />
        {/* Guardians who change their mind are asked to tell the care team, which then needs a new request. */}
        <Button kind="secondary" label="Send New Request" onPress={onStartOver} />
      </Column>
    </>
  );
}

function Proof({ label, children }: { label: string; children: ReactNode }) {
  return (
    <Column gap="sm">
      <ConsentLabel text={label} />
      {children}
    </Column>
  );
}
