import { useState } from 'react';

import type { ProjectDetail } from '@/api/projects/projects';
import { sendSms } from '@/api/texting/send';
import { Column, Row } from '@/components/basics/Box';
import { Button } from '@/components/basics/Button';
import { Icon, type IconName } from '@/components/basics/Icon';
import { SectionTitle } from '@/components/basics/SectionTitle';
import { Text } from '@/components/basics/Text';
import { Touchable } from '@/components/basics/Touchable';
import { NoteBar } from '@/components/forms/NoteBar';
import { SectionCard } from '@/components/screen/SectionCard';
import { useAccessGuard } from '@/contexts/session/useAccessGuard';
import { formatPhoneNumber, normalizePhoneE164 } from '@/lib/text/phoneNumber';
import { showAlert } from '@/services/alert';
import { dial, writeMail } from '@/services/dial';

import { textsClients } from './access';

/** The client's contacts for a project, and how to reach them. */
export function ClientDetailsCard({ project }: { project: ProjectDetail }) {
  const groups = [
    {
      title: 'Requestor',
      name: project.contactName,
      phone: project.contactPhone,
      email: project.contactEmail,
    },
    { title: 'On-Site Contact', name: project.onSiteContact, phone: project.onSitePhone },
    {
      title: 'Billing',
      name: project.billingName,
      phone: project.billingPhone,
      email: project.billingEmail,
    },
  ].filter(({ name, phone, email }) => name || phone || email);
  if (groups.length === 0) return null;
  return (
    <SectionCard title="Client Details">
      {groups.map(({ title, name, phone, email }) => (
        <Column key={title} gap="sm">
          <SectionTitle title={title} />
          <ContactRow icon="person-outline" label="Name" value={name} />
          {phone && (
            <>
              <ContactRow
                icon="call-outline"
                label="Phone"
                value={formatPhoneNumber(phone)}
                onPress={() => void dial(phone)}
              />
              <TextContact phone={phone} projectId={project.id} />
            </>
          )}
          <ContactRow
            icon="mail-outline"
            label="Email"
            value={email}
            onPress={() => void writeMail(email!)}
          />
        </Column>
      ))}
    </SectionCard>
  );
}

interface ContactRowProps {
  icon: IconName;
  label: string;
  value: string | null | undefined;
  onPress?: () => void;
}

function ContactRow({ icon, label, value, onPress }: ContactRowProps) {
  if (!value) return null;
  const content = (
    <Row gap="sm" style={{ minHeight: 48 }}>
      <Icon name={icon} size={18} color="iconMuted" />
      <Column fill>
        <Text size="label" color="textSecondary">
          {label}
        </Text>
        <Text weight={onPress && 'semiBold'}>{value}</Text>
      </Column>
      {onPress && <Icon name="chevron-forward" size={18} color="textQuiet" />}
    </Row>
  );
  return onPress ? <Touchable onPress={onPress}>{content}</Touchable> : content;
}

function TextContact({ phone, projectId }: { phone: string; projectId: string }) {
  const { allowed } = useAccessGuard(textsClients);
  const [isOpen, setOpen] = useState(false);
  if (!allowed) return null;
  const to = normalizePhoneE164(phone);
  if (!to) {
    return (
      <Text size="label" color="textSecondary">
        This number can’t be texted.
      </Text>
    );
  }
  return (
    <Column gap="sm">
      <Row>
        <Button
          isSmall
          kind="secondary"
          icon="chatbubble-outline"
          label="Text"
          accessibilityLabel={`Text ${formatPhoneNumber(phone)}`}
          onPress={() => setOpen(!isOpen)}
        />
      </Row>
      {isOpen && (
        <NoteBar
          multiline
          placeholder="Type a message..."
          sendLabel="Send text"
          draftKey={`text to ${phone} of ${projectId}`}
          failureTitle="Failed to send SMS."
          onSend={async (message, id) => {
            await sendSms({
              to,
              message,
              relatedProjectId: projectId,
              idempotencyKey: id,
            });
            showAlert('Sent', 'SMS delivered successfully.');
          }}
        />
      )}
    </Column>
  );
}
