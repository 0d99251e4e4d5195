/*
 * Offers an event's medical facilities in a bottom sheet and tells the caller which one was
 * tapped. The sheet loads and stores nothing: the list, the loading state and the current choice
 * all come in as props, and `onSelect` hands back the whole facility. A separate function gives
 * the text for the row that shows the chart's facility, from the same list.
 */
import { ScrollView } from 'react-native';

import type { MedicalFacility } from '@/api/facilities';
import { Column, Row } from '@/components/basics/Box';
import { IconButton } from '@/components/basics/IconButton';
import { Spinner } from '@/components/basics/Spinner';
import { Text } from '@/components/basics/Text';
import { ChoiceCard } from '@/components/fields/ChoiceCard';
import { BottomSheetModal } from '@/components/overlays/BottomSheetModal';
import { FRAME_WIDTHS } from '@/components/screen/frameWidths';
import { colors, spacing } from '@/theme/tokens';

interface FacilityPickerSheetProps {
  visible: boolean;
  onClose: () => void;
  facilities: readonly MedicalFacility[];
  loading: boolean;
  /**
   * Null, or an id that isn't in the list, leaves every card unmarked.
   */
  currentFacilityId: string | null;
  /** The caller closes the sheet. */
  onSelect: (facility: MedicalFacility) => void;
}

/** Chooses the tent where a patient is. */
export function FacilityPickerSheet({ visible, onClose, ...choice }: FacilityPickerSheetProps) {
  return (
    <BottomSheetModal visible={visible} onClose={onClose}>
      <Column fill maxWidth={FRAME_WIDTHS.text}>
        <Row pad="md" gap="sm">
          <Text fill size="title" weight="bold" heading={1}>
            Medical Facility
          </Text>
          <IconButton icon="close" label="Close" onPress={onClose} />
        </Row>
        <Text color="textSecondary" style={{ paddingHorizontal: spacing.md }}>
          Choose which tent this chart is linked to.
        </Text>
        <Facilities {...choice} />
      </Column>
    </BottomSheetModal>
  );
}

/**
 * What remains of the sheet's props once `visible` and `onClose` are taken out, so a new prop for
 * the list reaches `Facilities` through the spread.
 */
type FacilitiesProps = Omit<FacilityPickerSheetProps, 'visible' | 'onClose'>;

function Facilities({ facilities, loading, currentFacilityId, onSelect }: FacilitiesProps) {
  // Asked before the length, because a list that is still loading may be empty, and "No facilities
  // found" would then be a false answer.
  if (loading) return <Spinner label="Loading" color={colors.hvRed} style={{ padding: spacing.lg }} />;
  if (facilities.length === 0)
    return (
      <Text color="textSecondary" style={{ padding: spacing.md }}>
        No facilities found for this event.
      </Text>
    );
  return (
    <ScrollView role="radiogroup" contentContainerStyle={{ padding: spacing.md, gap: spacing.sm }}>
      {facilities.map((facility) => (
        <ChoiceCard
          key={facility.id}
          icon="business-outline"
          title={facility.facilityName}
          hint={<Kind text={facility.level || facility.type} />}
          isChosen={facility.id === currentFacilityId}
          onPress={() => onSelect(facility)}
        />
      ))}
    </ScrollView>
  );
}

/**
 * A facility's level is preferred and its type stands in when the level is empty; if both are
 * empty, no line is drawn.
 */
const Kind = ({ text }: { text: string }) =>
  text !== '' && (
    <Text size="note" color="textSecondary">
      {text}
    </Text>
  );

/** What the row for the chart's tent says. Undefined while no tent is set. */
export function facilityRowValue(
  facilities: readonly MedicalFacility[],
  isLoaded: boolean,
  facilityId: string | null,
): string | undefined {
  if (!facilityId) return undefined;
  // While loading, an id that can't be found proves nothing, so "Unknown facility" has to wait for
  // the loaded list. An id 'f2' gives "Loading..." first, and then its name, or "Unknown facility"
  // if the list has no 'f2'.
  if (!isLoaded) return 'Loading...';
  return facilities.find(({ id }) => id === facilityId)?.facilityName ?? 'Unknown facility';
}
