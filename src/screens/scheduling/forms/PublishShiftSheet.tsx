/*
 * Asks for confirmation before a shift is published and hands the answer to onConfirm. The sheet
 * around the question handles opening and closing, and the question inside keeps the state of the
 * switch. Nothing is written here: the caller publishes, reports its progress through acting and
 * closes the sheet by changing visible.
 */
import { useState } from 'react';
import { ScrollView } from 'react-native';

import { Column } from '@/components/basics/Box';
import { IconDisc } from '@/components/basics/IconDisc';
import { Text } from '@/components/basics/Text';
import { RowGroup } from '@/components/lists/RowGroup';
import { SwitchRow } from '@/components/lists/SwitchRow';
import { ReviewSheet, SheetButtons } from '@/components/overlays/ReviewSheet';
import { spacing } from '@/theme/tokens';

interface PublishShiftSheetProps {
  visible: boolean;
  onClose: () => void;
  /**
   * Confirming doesn't close the sheet. The caller does that, so it can stay open while the shift
   * is being published.
   */
  onConfirm: (choice: { notify: boolean }) => void;
  /** Whether the shift is being published. */
  acting: boolean;
  /** The provider to whom the shift is assigned. It isn't offered to anybody else then. */
  staffName?: string;
  /** Why no provider will see the shift, if that is so. */
  whyHidden?: string | null;
}

/** Asks before a draft is published, and if nobody has the shift yet, whether providers are notified. */
export function PublishShiftSheet({ visible, onClose, ...question }: PublishShiftSheetProps) {
  return (
    <ReviewSheet visible={visible} onClose={onClose}>
      <Question onCancel={onClose} {...question} />
    </ReviewSheet>
  );
}

/**
 * Without visible and onClose, which belong to the sheet around it. Closing reaches the question
 * as onCancel.
 */
interface QuestionProps extends Omit<PublishShiftSheetProps, 'visible' | 'onClose'> {
  onCancel: () => void;
}

function Question({ onCancel, onConfirm, acting, staffName, whyHidden }: QuestionProps) {
  // Notifying is the default. The switch appears only if the shift has no staff member and nothing
  // hides it from providers. In the other cases onConfirm still receives true, so the value says
  // nothing about what the scheduler was shown. The text follows the same order: an assigned
  // person first, then the reason why the shift is hidden, and else the Open Shifts board.
  const [notify, setNotify] = useState(true);
  return (
    <>
      <Text size="title" weight="bold" align="center" heading={1}>
        Publish Shift?
      </Text>
      <ScrollView style={{ flexShrink: 1 }} contentContainerStyle={{ gap: spacing.md }}>
        <Column align="center">
          <IconDisc icon="cloud-upload-outline" color="success" size={64} />
        </Column>
        <Text color="textQuiet" align="center">
          {staffName
            ? `${staffName} will be notified and will see it in their shifts.`
            : (whyHidden ??
              'This will make the shift visible to qualified providers on the Open Shifts board.')}
        </Text>
        {!staffName && !whyHidden && (
          <RowGroup>
            <SwitchRow
              title="Notify qualified providers"
              subtitle={
                notify
                  ? 'A push goes out at the next digest run.'
                  : 'Silent publish — staff can still find it on the Open Shifts board.'
              }
              value={notify}
              onValueChange={setNotify}
            />
          </RowGroup>
        )}
      </ScrollView>
      <SheetButtons
        kind="go"
        label="Publish"
        acting={acting}
        onPress={() => onConfirm({ notify })}
        onCancel={onCancel}
      />
    </>
  );
}
