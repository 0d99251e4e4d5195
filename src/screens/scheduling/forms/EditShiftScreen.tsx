/*
 * Shows a stored shift for editing, together with the buttons to save, publish or unpublish it.
 * useShiftEditor owns the loaded shift, the form's values and the writes, while the screen itself
 * keeps just whether the publish sheet is open. The status and the provider from the route stand
 * in until the shift has loaded, so the header and the buttons don't have to wait. Publishing
 * takes two steps: the button opens the sheet, and confirming there starts the write.
 */
import { useState } from 'react';

import { getShiftDisplay } from '@/api/scheduling/shifts/shiftStatus';
import { Column, Row } from '@/components/basics/Box';
import { Button } from '@/components/basics/Button';
import { FormFields } from '@/components/forms/FormFields';
import { Columns } from '@/components/screen/Columns';
import { FRAME_WIDTHS } from '@/components/screen/frameWidths';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { StatusPill } from '@/components/shifts/cards/StatusPill';
import { DeletedMeanwhile } from '@/components/states/DeletedMeanwhile';
import { ErrorState } from '@/components/states/ErrorState';
import { LoadingState } from '@/components/states/LoadingState';
import { Notice } from '@/components/states/Notice';
import type { ScreenProps } from '@/lib/navigation/routes';
import { showAlert } from '@/services/alert';
import { spacing } from '@/theme/tokens';

import type { SchedulingRoutes } from '../routes';

import { AssignmentFields } from './AssignmentFields';
import { FormSection } from './FormSection';
import { PublishShiftSheet } from './PublishShiftSheet';
import { storedAssignment } from './shiftForm';
import { DutyFields, NotesField, ShiftTypeField, StaffField, TimeFields } from './ShiftFields';
import { StateChips } from './StateFields';
import { isDraft, isPublished, useShiftEditor } from './useShiftEditor';

type Editor = ReturnType<typeof useShiftEditor>;

/** Changes a shift, shows a draft to providers or hides it from them again. */
export function EditShiftScreen({ route, navigation }: ScreenProps<SchedulingRoutes, 'EditShift'>) {
  const { shiftId, eventName, status: knownStatus, providerId } = route.params;
  const editor = useShiftEditor(shiftId);
  const { loaded, shift, values } = editor;
  // The loaded status wins over the one from the route. An empty status from the route counts as
  // unknown too and falls back to 'Unpublished', which is why this is || and not ??.
  const status = shift?.status ?? (knownStatus || 'Unpublished');
  // Once there are values, the route's provider is no longer used, even if no staff is chosen. The
  // status pill therefore shows the shift as unassigned as soon as the scheduler clears the staff
  // member, before saving.
  const staffId = values ? values.staff?.id : providerId;
  // Null is the answer that there is no such shift, and undefined means that no answer has come
  // yet. editor.isGone is a separate flag, which replaces the buttons with a notice in the footer.
  const isGone = loaded.data === null;
  const [isPublishing, setPublishing] = useState(false);
  const actions = !isGone && (
    <Actions editor={editor} status={status} onPublish={() => setPublishing(true)} />
  );
  // The order of the cases in the body matters. Values come first, so a form that is being filled
  // in stays on the screen when a later refresh fails. A shift that isn't found is told apart from
  // a failed load, because trying again is offered only for the latter. Data that arrived without
  // values is also shown as an error, as the loading state would otherwise never end.
  return (
    <Screen
      maxWidth={FRAME_WIDTHS.wide}
      oldSince={loaded.oldSince}
      header={
        <ScreenHeader
          title="Edit Shift"
          subtitle={eventName || shift?.eventName || 'Shift'}
          onClose={navigation.goBack}
        />
      }
      isFooterMovable
      footer={editor.isGone ? <DeletedMeanwhile /> : actions}
    >
      {!isGone && <StatusLine status={status} staffId={staffId} />}
      {values ? (
        <Fields editor={editor} values={values} />
      ) : isGone ? (
        <Notice icon="calendar-outline" title="Shift not found." message="It may have been deleted." />
      ) : loaded.failed || loaded.data !== undefined ? (
        <ErrorState
          title="Can't load event context for this shift."
          onRetry={loaded.refresh}
          retrying={loaded.isRefreshing}
        />
      ) : (
        <LoadingState label="Loading current assignment…" />
      )}
      {/* The sheet isn't beside its button, which is drawn in another place when the phone is turned. The sheet would lose what was chosen. */}
      <PublishShiftSheet
        visible={isPublishing}
        acting={editor.isActing}
        staffName={values?.staff?.name}
        whyHidden={editor.whyHidden}
        onClose={() => setPublishing(false)}
        onConfirm={({ notify }) => void editor.publish(notify, () => setPublishing(false))}
      />
    </Screen>
  );
}

/**
 * Takes the status and the staff id separately, because either can still come from the route while
 * the shift is loading.
 */
function StatusLine({ status, staffId }: { status: string; staffId: string | undefined }) {
  return (
    <FormSection title="STATUS">
      <Row>
        <StatusPill {...getShiftDisplay({ status, provider: staffId })} />
      </Row>
    </FormSection>
  );
}

interface FieldsProps {
  editor: Editor;
  /**
   * The caller has already checked that the values are there, so the fields don't have to deal
   * with null.
   */
  values: NonNullable<Editor['values']>;
}

/**
 * The zone, the venue and the use of units come from the loaded shift and not from the values,
 * since they can't be changed in this form. The stored assignment is handed over as well, so that
 * it can be restored after another kind was tried.
 */
function Fields({ editor: { shift, change, isActing }, values }: FieldsProps) {
  const fields = { values, change };
  return (
    <FormFields isSaving={isActing}>
      <Columns most={2} gapY={spacing.lg}>
        <Column gap="lg">
          <ShiftTypeField {...fields} />
          <TimeFields {...fields} zone={shift?.eventTimeZone} />
          <AssignmentFields
            {...fields}
            hasUnits={shift?.useCad}
            stored={shift ? storedAssignment(shift) : undefined}
          />
        </Column>
        <Column gap="lg">
          <StaffField {...fields} label="Staff Member" venueId={shift?.venueId} />
          <StateChips {...fields} />
          <NotesField {...fields} label="Shift Notes" />
          <DutyFields {...fields} />
        </Column>
      </Columns>
    </FormFields>
  );
}

interface ActionsProps {
  editor: Editor;
  status: string;
  onPublish: () => void;
}

/**
 * A draft gets the button to publish and a published shift the one to unpublish. A status that is
 * neither leaves just the button to save.
 */
function Actions({ editor, status, onPublish }: ActionsProps) {
  const { values, problem, hasChanges, isActing, save, unpublish } = editor;

  function askToPublish() {
    // A problem stops publishing only if there are unsaved changes. A draft that was left as it
    // was stored can still be published, even if the form finds a problem in it.
    if (hasChanges && problem) showAlert('Check the shift', problem);
    else onPublish();
  }
  return (
    <>
      {isDraft(status) && (
        <Button
          kind="go"
          icon="cloud-upload-outline"
          label="Publish Shift"
          busy={isActing}
          onPress={askToPublish}
        />
      )}
      {isPublished(status) && (
        <Button
          kind="secondary"
          label="Unpublish (move back to draft)"
          disabled={isActing}
          onPress={() => void unpublish()}
        />
      )}
      <Button
        icon="checkmark"
        label="Save Changes"
        busy={isActing}
        missing={problem}
        disabled={!values || problem !== null}
        onPress={() => void save()}
      />
    </>
  );
}
