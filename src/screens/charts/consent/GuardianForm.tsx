import { Column, Row } from '@/components/basics/Box';
import { Button } from '@/components/basics/Button';
import { Text } from '@/components/basics/Text';
import { TextButton } from '@/components/basics/TextButton';
import { EditableRow } from '@/components/fields/EditableRow';
import { formatPhoneNumber } from '@/lib/text/phoneNumber';
import { colors } from '@/theme/tokens';

import { OverrideLink } from './ConsentLinks';
import { RelationshipChips } from './RelationshipChips';
import type { Guardian } from './useGuardianRequest';

interface GuardianFormProps {
  guardian: Guardian;
  onEdit: () => void;
  onRelationship: (relationship: string) => void;
  onSendText: () => void;
  onShowCode: () => void;
  onVerbal: () => void;
  onOverride: () => void;
}

/** The guardian to ask for consent, and the ways to ask them. */
export function GuardianForm({ guardian, ...on }: GuardianFormProps) {
  return (
    <>
      <Text color="textSecondary">
        {
          "This patient is a minor. A guardian authorization request will be sent by SMS to the guardian's phone. They will complete a consent form via a secure web link."
        }
      </Text>
      <EditableRow
        label="Guardian Information"
        icon="people-outline"
        value={[guardian.name.trim(), formatPhoneNumber(guardian.phone.trim())].filter(Boolean).join(' • ')}
        placeholder="Tap to enter guardian name and phone"
        onPress={on.onEdit}
      />
      <RelationshipChips value={guardian.relationship} onChange={on.onRelationship} color={colors.hvBlue} />
      <Column gap="sm" style={{ marginTop: 'auto', paddingTop: 8 }}>
        <Button icon="send" label="Send Authorization Request" onPress={on.onSendText} />
        <Button
          kind="secondary"
          icon="qr-code-outline"
          label="Guardian is here — show QR"
          onPress={on.onShowCode}
        />
        <Row wrap justify="center" style={{ columnGap: 6 }}>
          <Text size="label" color="textSecondary">
            Guardian gave verbal consent already?
          </Text>
          <TextButton size="label" label="Record manually" onPress={on.onVerbal} />
        </Row>
        <OverrideLink onPress={on.onOverride} />
      </Column>
    </>
  );
}
