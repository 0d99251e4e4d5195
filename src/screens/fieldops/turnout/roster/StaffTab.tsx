/*
 * Lists and searches the staff rows that the roster screen derives. Rows come in two shapes: those
 * with `held` show the equipment that somebody carries, and the others show a member who is still
 * pending. Tapping a pending member opens the wizard for the event, without passing on the person
 * or a tour. The search text lives in this tab and is lost when another tab replaces it.
 */
import { useNavigation } from '@react-navigation/native';
import { useState } from 'react';

import { searchStaff, type StaffRow } from '@/api/turnout/roster';
import { Avatar } from '@/components/basics/Avatar';
import { Badge } from '@/components/basics/Badge';
import { Column, Row } from '@/components/basics/Box';
import { IconButton } from '@/components/basics/IconButton';
import { Text } from '@/components/basics/Text';
import { TouchableCard } from '@/components/basics/TouchableCard';
import { SearchField } from '@/components/fields/SearchField';
import { LoadedList } from '@/components/lists/LoadedList';
import { useColumns } from '@/components/screen/Columns';
import { FRAME_WIDTHS } from '@/components/screen/frameWidths';
import { EmptyState } from '@/components/states/EmptyState';
import { showAlert } from '@/services/alert';

import { TurnoutCard } from '../HeldEquipment';
import type { Reading } from './CrewTurnoutListScreen';

interface StaffTabProps {
  reading: Reading;
  eventId: string;
  /**
   * Undefined until crews and turnouts have both loaded, and handed on as such, so that the list
   * can tell loading from an empty result.
   */
  rows: readonly StaffRow[] | undefined;
}

/** Everybody who stands on no unit's card. */
export function StaffTab({ reading, eventId, rows }: StaffTabProps) {
  const { navigate } = useNavigation();
  const [text, setText] = useState('');
  // The `held` property tells the two row shapes apart, both for the key and for the card. Either
  // way the key is a person's ID: the provider's for held equipment, the member's otherwise. The
  // empty title depends on the search: with “smith” typed it speaks of no matches, with no text it
  // says that nobody is unassigned.
  return (
    <LoadedList
      {...reading}
      data={rows && searchStaff(rows, text)}
      columns={useColumns()}
      maxWidth={FRAME_WIDTHS.wide}
      isDense
      keyOf={(row) => ('held' in row ? row.held.providerId : row.member.id)}
      renderItem={(row) =>
        'held' in row ? (
          <TurnoutCard turnout={row.held} eventId={eventId} />
        ) : (
          <TouchableCard onPress={() => navigate('CrewTurnoutWizard', { eventId })}>
            <Row gap="md">
              <Avatar name={row.name} photo={row.member.avatarUrl} />
              <Column fill>
                <Text weight="medium">{row.name}</Text>
                <Text size="note" color="textSecondary">
                  {row.member.role}
                </Text>
              </Column>
              <Badge label="Pending" tone="warning" />
            </Row>
          </TouchableCard>
        )
      }
      empty={
        <EmptyState icon="person-outline" title={text ? 'No matching providers' : 'No unassigned staff'} />
      }
    >
      <Row gap="sm">
        <Column fill>
          <SearchField
            placeholder="Search providers..."
            autoCorrect={false}
            value={text}
            onChangeText={setText}
          />
        </Column>
        <IconButton
          icon="qr-code-outline"
          label="QR Scanner"
          background="card"
          onPress={() => showAlert('QR Scanner', 'QR code scanning for provider lookup is coming soon.')}
        />
      </Row>
    </LoadedList>
  );
}
