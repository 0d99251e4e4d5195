import { useState } from 'react';
import { ScrollView } from 'react-native';

import { ADMIN_CATEGORIES } from '@/api/timesheets/adminCategories';
import type { AdminTimesheet } from '@/api/timesheets/adminTimesheets';
import { formatDuration } from '@/api/timesheets/duration';
import { colors, spacing } from '@/theme/tokens';

import { Badge } from '../basics/Badge';
import { Column, Row } from '../basics/Box';
import { Icon } from '../basics/Icon';
import { IconDisc } from '../basics/IconDisc';
import { Text } from '../basics/Text';
import { RowGroup } from '../lists/RowGroup';
import { RisingSheet } from '../overlays/RisingSheet';
import { adminIconOf, adminTitleOf } from './adminLooks';
import { ElapsedTime } from './ElapsedTime';
import { SheetBusy } from './SheetBusy';
import { SheetRow } from './SheetRow';

interface AdminTimesheetActionsSheetProps extends ActionsProps {
  visible: boolean;
}

interface ActionsProps {
  entry: AdminTimesheet;
  /** While a change of the entry is being saved. */
  acting: boolean;
  onClose: () => void;
  /** Called with the category's label. The list of categories stays open while the change is being saved. */
  onChangeCategory: (label: string) => Promise<void>;
  onEditNotes: () => void;
  onEnd: () => void;
}

/** What the user can do about the office work that is running. To end it, they first have to write what was done. */
export function AdminTimesheetActionsSheet({ visible, ...actions }: AdminTimesheetActionsSheetProps) {
  const { acting, onClose } = actions;
  return (
    <RisingSheet visible={visible} onClose={() => !acting && onClose()} onRequestClose={onClose}>
      <Content {...actions} />
      {acting && <SheetBusy />}
    </RisingSheet>
  );
}

function Content({ entry, onChangeCategory, ...actions }: ActionsProps) {
  const [isChoosing, setChoosing] = useState(false);
  return (
    <>
      <Row gap="md" padX="md" style={{ paddingBottom: 12 }}>
        <IconDisc icon={adminIconOf(entry)} color={colors.hvRed} size={44} />
        <Column fill>
          <Text size="heading" weight="bold" heading={1} numberOfLines={2}>
            {adminTitleOf(entry)}
          </Text>
          <Row gap="xs">
            <Icon name="timer-outline" size={16} color="iconSecondary" />
            <ElapsedTime since={entry.timeStart} format={formatDuration} size="label" color="textQuiet" />
            <Text size="label" color="textQuiet">
              elapsed
            </Text>
          </Row>
        </Column>
      </Row>
      <ScrollView
        style={{ flexShrink: 1 }}
        contentContainerStyle={{ paddingHorizontal: spacing.md, paddingBottom: spacing.sm }}
      >
        {isChoosing ? (
          <Categories
            current={entry.category}
            disabled={actions.acting}
            onChoose={(label) => void onChangeCategory(label).then(() => setChoosing(false))}
          />
        ) : (
          <Actions entry={entry} onChoose={() => setChoosing(true)} {...actions} />
        )}
      </ScrollView>
    </>
  );
}

type RowsProps = Omit<ActionsProps, 'onChangeCategory'> & { onChoose: () => void };

function Actions({ entry, acting, onChoose, onClose, onEditNotes, onEnd }: RowsProps) {
  const notes = entry.notes?.trim();
  const editNotes = () => {
    onClose();
    onEditNotes();
  };
  return (
    <RowGroup>
      <SheetRow
        icon="swap-horizontal-outline"
        title="Change category"
        right={<Icon name="chevron-forward" color="textQuiet" />}
        disabled={acting}
        onPress={onChoose}
      />
      {notes ? (
        <SheetRow
          icon="create-outline"
          title="Edit notes"
          subtitle={notes.split('\n')[0]}
          says="Edit notes"
          disabled={acting}
          onPress={editNotes}
        />
      ) : (
        <SheetRow
          icon="create-outline"
          title="Add notes"
          badge={<Badge label="REQUIRED" tone="danger" />}
          subtitle="Add a quick note about what you worked on before ending."
          says="Add notes — required before ending timesheet"
          disabled={acting}
          onPress={editNotes}
        />
      )}
      <SheetRow
        icon="stop-circle-outline"
        title="End Timesheet"
        subtitle={notes || acting ? undefined : 'Add notes first.'}
        says="End admin timesheet"
        destructive={Boolean(notes) && !acting}
        disabled={!notes || acting}
        onPress={onEnd}
      />
    </RowGroup>
  );
}

interface CategoriesProps {
  current: string | null;
  disabled: boolean;
  onChoose: (label: string) => void;
}

function Categories({ current, disabled, onChoose }: CategoriesProps) {
  return (
    <RowGroup>
      {ADMIN_CATEGORIES.map(({ id, icon, label }) => (
        <SheetRow
          key={id}
          icon={icon}
          title={label}
          says={label === current ? `${label}, current category` : label}
          right={
            label === current ? (
              <Icon name="checkmark" color={colors.hvRed} />
            ) : (
              <Icon name="chevron-forward" color="textQuiet" />
            )
          }
          disabled={disabled}
          onPress={() => onChoose(label)}
        />
      ))}
    </RowGroup>
  );
}
