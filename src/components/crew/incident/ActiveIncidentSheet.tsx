/*
 * Shows the crew's current call in a bottom sheet, with quick actions, the patient chart, details,
 * history and the status dock. The call comes from the active assignment, so the sheet vanishes
 * when that has none. Parts that lead elsewhere go through `leaveFor`: it remembers what to open,
 * closes the sheet, and `openNext` opens it after the sheet is gone.
 */
import { useEffect, useRef, useState } from 'react';
import { ScrollView } from 'react-native';

import type { ActiveIncident } from '@/api/dispatch/activeIncident';
import {
  getIncidentStatusColor,
  getIncidentStatusTextColor,
  getUnitStatusColor,
} from '@/api/dispatch/vocabulary';
import { Badge } from '@/components/basics/Badge';
import { useActiveAssignment } from '@/contexts/crew/ActiveAssignmentProvider';
import { useServerNow } from '@/contexts/data/useServerNow';
import { tint } from '@/theme/tint';
import { colors, spacing } from '@/theme/tokens';
import { Column, Row } from '@/components/basics/Box';
import { Button } from '@/components/basics/Button';
import { ButtonPair } from '@/components/basics/ButtonPair';
import { IconButton } from '@/components/basics/IconButton';
import { Text } from '@/components/basics/Text';
import { NoteBar } from '@/components/forms/NoteBar';
import { NavigationSheet } from '@/components/maps/NavigationSheet';
import { BottomSheetModal } from '@/components/overlays/BottomSheetModal';
import { FRAME_WIDTHS } from '@/components/screen/frameWidths';

import { PatientChartButton } from '../patient/PatientChartButton';
import { noteDraftOf, useKeptNote, useSendNote, useUnsentNote } from './crewNote';
import { formatAge } from './incidentTexts';
import { IncidentDetails } from './IncidentDetails';
import { IncidentHistory } from './IncidentHistory';
import { PriorityBadge } from './PriorityBadge';
import { StatusDock } from './StatusDock';

interface ActiveIncidentSheetProps {
  visible: boolean;
  onClose: () => void;
}

/** All that a crew needs on its call, with the unit's next step at the bottom. */
export function ActiveIncidentSheet({ visible, onClose }: ActiveIncidentSheetProps) {
  const { incident } = useActiveAssignment();
  // Stands before the early return because hooks must run in every render. The incident can
  // therefore be null here.
  useUnsentNote(incident, useSendNote());
  // What to open once the sheet is gone. A ref is enough, as nothing on the screen depends on it.
  const next = useRef<(() => void) | null>(null);
  const isOpen = useRef(false);
  // Runs after every render, hence no dependency list. A slow task may hold a `leaveFor` from an
  // older render, and through the ref it still reads the present state.
  useEffect(() => {
    isOpen.current = visible && incident !== null;
  });
  if (!incident) return null;

  function leaveFor(open: () => void) {
    // After a slow task, the user may have closed the sheet already, or the call may have ended.
    if (!isOpen.current) return open();
    // Only remembered here. It is opened on dismissal, so the next screen doesn't come up while
    // the sheet is still closing.
    next.current = open;
    onClose();
  }

  function openNext() {
    next.current?.();
    // Without this, the next ordinary close would open the same thing again. Such a close finds
    // null and opens nothing.
    next.current = null;
  }

  // The keys give the quick actions and the history a fresh state for a new call, so a map or note
  // bar opened for the last one doesn't stay open. The history's key has a prefix because siblings
  // need different keys. The dock is outside the scroll view and stays in place while the rest
  // scrolls.
  return (
    <BottomSheetModal visible={visible} onClose={onClose} onDismiss={openNext} backgroundColor="background">
      <Row justify="end" padX="sm" maxWidth={FRAME_WIDTHS.text}>
        <IconButton icon="close" label="Close" onPress={onClose} />
      </Row>
      <ScrollView
        keyboardShouldPersistTaps="handled"
        contentContainerStyle={{ padding: spacing.md, paddingTop: 0 }}
      >
        <Column gap="md" maxWidth={FRAME_WIDTHS.text}>
          <Hero incident={incident} />
          <QuickActions key={incident.id} incident={incident} />
          <PatientChartButton incident={incident} leaveFor={leaveFor} />
          <IncidentDetails incident={incident} />
          <IncidentHistory key={`history ${incident.id}`} incidentId={incident.id} />
        </Column>
      </ScrollView>
      <StatusDock leaveFor={leaveFor} />
    </BottomSheetModal>
  );
}

function Hero({ incident }: { incident: ActiveIncident }) {
  const { unitStatus } = useActiveAssignment();
  const now = useServerNow();
  const { incidentNum, callType, callTypeLabel, priority, status, createdAt } = incident;
  // Without a unit status, the card takes the colour of "Available".
  const color = getUnitStatusColor(unitStatus ?? 'Available');
  // The longer label is shown only if it says something other than the call type. A closed call
  // stays readable here, with a line that says so.
  return (
    <Column pad="md" gap="sm" radius="lg" background={tint(color, '1A')} border={tint(color, '40')}>
      <Row gap="sm">
        <Badge isFilled label={`#${incidentNum}`} tone={colors.hvRed} />
        <Text fill size="headline" weight="bold" heading={1} numberOfLines={1} maxFontSizeMultiplier={1.3}>
          {callType || 'Unknown'}
        </Text>
        <PriorityBadge priority={priority} />
      </Row>
      {callTypeLabel && callTypeLabel !== callType && <Text>{callTypeLabel}</Text>}
      <Row gap="sm" wrap>
        <Badge
          isFilled
          label={status}
          tone={getIncidentStatusColor(status)}
          ink={getIncidentStatusTextColor(status)}
        />
        <Text color="textSecondary">{formatAge(createdAt, now)}</Text>
      </Row>
      {status === 'Completed' && <Text weight="semiBold">Dispatch has closed this call.</Text>}
    </Column>
  );
}

function QuickActions({ incident }: { incident: ActiveIncident }) {
  const { unitStatus } = useActiveAssignment();
  const send = useSendNote();
  // One value for both, so the map and the note bar are never open together.
  const [open, setOpen] = useState<'map' | 'note' | null>(null);
  const { id, callType, incidentNum, priority, location, locationLat: lat, locationLng: lng } = incident;
  // Compared with null because 0 is a valid coordinate. The check also lets TypeScript treat both
  // values as numbers where the map is rendered.
  const hasPlace = lat !== null && lng !== null;
  // A kept note opens the note bar only if nothing else is open: with the map open, `held` is
  // "map" and stays.
  useKeptNote(id, () => setOpen((held) => held ?? 'note'));

  // The map's subtitle skips missing parts: call 7 at Gate 4 without a priority gives "#7 · Gate
  // 4". Priority is compared with null, so a 0 would still be shown. The note's draft and its
  // sending both go by the call's id, which keeps the notes of two calls apart.
  return (
    <>
      <ButtonPair>
        {hasPlace && (
          <Button label="Navigate" icon="navigate" kind="secondary" onPress={() => setOpen('map')} />
        )}
        <Button
          label="Add Note"
          icon="create-outline"
          kind="secondary"
          onPress={() => setOpen(open === 'note' ? null : 'note')}
        />
      </ButtonPair>
      {hasPlace && (
        <NavigationSheet
          visible={open === 'map'}
          onClose={() => setOpen(null)}
          sheetTitle="Incident Location"
          label="ACTIVE INCIDENT"
          title={callType || 'Incident'}
          subtitle={[`#${incidentNum}`, priority !== null && `Priority ${priority}`, location]
            .filter(Boolean)
            .join(' · ')}
          location={{ lat, lng }}
          accentColor={tint(unitStatus ? getUnitStatusColor(unitStatus) : colors.hvRed, 'FF')}
        />
      )}
      {open === 'note' && (
        <NoteBar
          placeholder="Type your note..."
          sendLabel="Save note"
          draftKey={noteDraftOf(id)}
          failureTitle="Note not saved"
          onSend={(text, noteId) => send(id, text, noteId)}
        />
      )}
    </>
  );
}
