/*
 * Draws what one person carries, and leads to the screens that change it or take it back.
 * TurnoutCard adds a frame with the name and a badge around HeldEquipment, which can also stand
 * alone. Neither changes a turnout: the buttons only navigate, passing on the event and the
 * person.
 */
import { useNavigation } from '@react-navigation/native';
import { View } from 'react-native';

import { chipsOf } from '@/api/turnout/equipment';
import type { CrewTurnout } from '@/api/turnout/turnouts';
import { Badge } from '@/components/basics/Badge';
import { Column, Row } from '@/components/basics/Box';
import { Button } from '@/components/basics/Button';
import { Card } from '@/components/basics/Card';
import { IconText } from '@/components/basics/IconText';
import { Text } from '@/components/basics/Text';
import { useTextRoom } from '@/components/basics/useTextRoom';
import { formatTime24 } from '@/lib/time/time24';
import { colors } from '@/theme/tokens';

interface TurnoutProps {
  turnout: CrewTurnout;
  eventId: string;
}

/** Somebody of the staff who carries equipment. */
export function TurnoutCard({ turnout, eventId }: TurnoutProps) {
  return (
    <Card>
      <Row gap="sm">
        <Text fill size="action" weight="semiBold">
          {turnout.providerName ?? 'Unknown'}
        </Text>
        <Badge label="Active" tone="success" />
      </Row>
      <HeldEquipment turnout={turnout} eventId={eventId} />
    </Card>
  );
}

/** What somebody carries, with the ways to change it and to take it back. */
export function HeldEquipment({ turnout, eventId }: TurnoutProps) {
  const { navigate } = useNavigation();
  // Both buttons get the same room, so they match in width and wrap below each other when the row
  // is too narrow.
  const buttonRoom = useTextRoom(130);
  // The fallback goes further than the screen: it is also part of the buttons' spoken labels and
  // of the person handed to the wizard.
  const name = turnout.providerName ?? 'Unknown';
  // Turns null into undefined, the form an optional field takes.
  const unitIdSearchable = turnout.unitIdSearchable ?? undefined;
  // Built from the turnout alone, so the wizard can open for this person without a search.
  const person = { id: turnout.providerId, fullName: name, unitIdSearchable };
  // Chips are keyed by their icon, so chipsOf has to give each chip of a turnout a different one.
  // The witness line needs both the kit and a name. The spoken labels include the person's name
  // because several cards on one screen would otherwise all say just "Edit" and "Return".
  return (
    <Column gap="sm">
      <Text size="label" color="textSecondary">{`Issued ${formatTime24(turnout.issuedAt)}`}</Text>
      <Row wrap gap="sm">
        {chipsOf(turnout).map(({ icon, label }) => (
          <Badge key={icon} icon={icon} label={label} tone={colors.hvBlue} />
        ))}
      </Row>
      {turnout.narcoticsKit && turnout.narcoticsWitnessName && (
        <IconText icon="shield-checkmark-outline" size="label" color="alert">
          {`Narcotics witness: ${turnout.narcoticsWitnessName}`}
        </IconText>
      )}
      <Row wrap gap="sm">
        <View style={buttonRoom}>
          <Button
            kind="secondary"
            icon="create-outline"
            label="Edit"
            accessibilityLabel={`Edit: ${name}`}
            onPress={() => navigate('CrewTurnoutWizard', { eventId, person })}
          />
        </View>
        <View style={buttonRoom}>
          <Button
            kind="secondary"
            icon="return-down-back-outline"
            label="Return"
            accessibilityLabel={`Return: ${name}`}
            onPress={() => navigate('ReturnEquipment', { eventId, providerId: turnout.providerId })}
          />
        </View>
      </Row>
    </Column>
  );
}
