import { useState } from 'react';

import { Column, Row } from '@/components/basics/Box';
import { Button } from '@/components/basics/Button';
import { Text } from '@/components/basics/Text';
import { FormField } from '@/components/fields/FormField';
import { ListRow } from '@/components/lists/ListRow';
import { NavigationSheet } from '@/components/maps/NavigationSheet';
import { useAppToast } from '@/components/overlays/AppToastProvider';
import { BottomSheetModal } from '@/components/overlays/BottomSheetModal';
import { ButtonReveal } from '@/components/overlays/ButtonReveal';
import { CalendarPickerModal } from '@/components/overlays/CalendarPickerModal';
import { askForText } from '@/components/overlays/askForText';
import { Dialog } from '@/components/overlays/Dialog';
import { DraggableSheet } from '@/components/overlays/DraggableSheet';
import { ReviewSheet, SheetButtons } from '@/components/overlays/ReviewSheet';
import { RisingSheet } from '@/components/overlays/RisingSheet';
import { SheetModal } from '@/components/overlays/SheetModal';
import { TimePickerModal } from '@/components/overlays/TimePickerModal';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { EmptyState } from '@/components/states/EmptyState';
import { showAlert } from '@/services/alert';

const OVERLAYS = [
  'Date',
  'Time',
  'Bottom sheet',
  'Sheet',
  'Rising sheet',
  'Review sheet',
  'Dialog',
  'Navigate',
  'Reveal',
] as const;
const DRUG = { name: 'Ketamine', category: 'Dissociative' };

/** What opens over a screen, one button each. */
export function Overlays() {
  const [open, setOpen] = useState<(typeof OVERLAYS)[number] | null>(null);
  const [moment, setMoment] = useState(() => new Date());
  const [drug, setDrug] = useState<typeof DRUG | null>(null);
  const { showToast } = useAppToast();
  const close = () => setOpen(null);

  async function askForReason() {
    const reason = await askForText({
      title: 'Why not?',
      message: 'The scheduler reads it.',
      placeholder: 'Too far away',
    });
    showToast(reason ?? 'No answer');
  }
  return (
    <Row gap="sm" wrap>
      {OVERLAYS.map((name) => (
        <Button key={name} kind="secondary" label={name} onPress={() => setOpen(name)} />
      ))}
      <Button kind="secondary" label="Draggable sheet" onPress={() => setDrug(DRUG)} />
      <Button kind="secondary" label="Question" onPress={() => void askForReason()} />
      <Button kind="secondary" label="Alert" onPress={askToWithdraw} />

      <DraggableSheet
        source={drug}
        keyOf={({ name }) => name}
        stops={['60%', '92%']}
        onClose={() => setDrug(null)}
      >
        {({ name, category }) => (
          <>
            <Text size="headline" weight="bold" heading={1}>
              {name}
            </Text>
            <Text color="textSecondary">{category}</Text>
            <FormField label="Seen with the patient" />
            <Button label="Note it" onPress={() => showToast('Noted', name, 'success')} />
            {Array.from({ length: 12 }, (_, index) => (
              <ListRow key={index} title={`Sign ${index + 1}`} />
            ))}
          </>
        )}
      </DraggableSheet>

      <CalendarPickerModal
        visible={open === 'Date'}
        selectedDate={moment}
        onSelect={setMoment}
        onClose={close}
      />
      <TimePickerModal visible={open === 'Time'} selectedTime={moment} onSelect={setMoment} onClose={close} />
      <BottomSheetModal visible={open === 'Bottom sheet'} onClose={close}>
        <Column fill pad="md">
          <SheetContent />
          <Button label="Close" onPress={close} />
        </Column>
      </BottomSheetModal>
      <SheetModal visible={open === 'Sheet'} onRequestClose={close}>
        <Screen header={<ScreenHeader title="Sheet" rightLabel="Done" onRightPress={close} />}>
          <SheetContent />
        </Screen>
      </SheetModal>
      {open === 'Reveal' && (
        <ButtonReveal onClosed={close}>
          {(fold) => (
            <Column fill center>
              <Button label="Close" onPress={fold} />
            </Column>
          )}
        </ButtonReveal>
      )}
      <RisingSheet visible={open === 'Rising sheet'} onClose={close}>
        <Column pad="md">
          <SheetContent />
          <Button label="Close" onPress={close} />
        </Column>
      </RisingSheet>
      <ReviewSheet visible={open === 'Review sheet'} onClose={close}>
        <SheetContent />
        <SheetButtons label="Approve" onPress={close} onCancel={close} />
      </ReviewSheet>
      {open === 'Dialog' && (
        <Dialog title="Call sign" onClose={close}>
          <FormField label="Call sign" placeholder="Medic 4" autoFocus />
          <Button label="Apply" onPress={close} />
        </Dialog>
      )}
      <NavigationSheet
        visible={open === 'Navigate'}
        onClose={close}
        label="ASSIGNED POST"
        title="Gate 4"
        subtitle="North entrance, beside the first-aid tent"
        location={{ lat: 40.7505, lng: -73.9934 }}
        distanceText="0.4 mi"
      />
    </Row>
  );
}

function SheetContent() {
  return <EmptyState icon="layers-outline" title="A sheet" message="It holds forms, pickers and details." />;
}

function askToWithdraw() {
  showAlert('Withdraw from shift?', 'The lead is told, and someone else may take your place.', [
    { text: 'Stay', style: 'cancel' },
    { text: 'Withdraw', style: 'destructive' },
  ]);
}
