/*
 * Collects how the patient came into care and which unit, facility and incident the chart is
 * linked to, writing each answer to the shared intake data through `onUpdate`. The contact point
 * decides which follow-up questions appear, and changing it resets the answers that hang on it.
 * Answers that settle the step also call `onAutoAdvance`, and the parent decides whether the step
 * is really left. Units and incidents are chosen on separate picker screens, whose results come
 * back through handlers set up here.
 */
import { useNavigation } from '@react-navigation/native';
import { useEffect, useEffectEvent } from 'react';
import { View } from 'react-native';

import type { IntakeWizardData } from '@/api/charts/rules/intakeForm';
import { Column, Row } from '@/components/basics/Box';
import { Icon } from '@/components/basics/Icon';
import { Text } from '@/components/basics/Text';
import { TextEditorRow } from '@/components/editors/TextEditorRow';
import { ChoiceCard } from '@/components/fields/ChoiceCard';
import { Columns } from '@/components/screen/Columns';
import { tint } from '@/theme/tint';
import { spacing } from '@/theme/tokens';
import { useColor } from '@/components/basics/useColor';
import { FollowUp, Question, StepPanel } from '@/components/steps/StepPanel';
import { usePickerResult } from '@/screens/charts/record/pickers/usePickerResult';
import type { MissedPatient } from '@/screens/charts/routes';

import { SeenAtQuestion } from '../missed/SeenAtQuestion';
import { pickedIncident, pickedUnit } from '../pickers/pickerResults';

import { ChoiceTiles } from './ChoiceTiles';
import { FacilityQuestion, useFacilities } from './FacilityQuestion';
import { ARRIVAL_METHODS, CONTACT_POINTS } from './options';
import { PickRow } from './PickRow';
import type { StepProps } from './steps';
import { useOwnUnit } from './useOwnUnit';

interface ContactArrivalStepProps extends StepProps {
  /** Empty without an event. */
  eventId: string;
  /** Called when it is clear how the patient came into care. */
  onAutoAdvance: () => void;
  /**
   * Passed on to `SeenAtQuestion`. A set `seenAround` also keeps the unit's present call from
   * being linked.
   */
  missed: Partial<MissedPatient>;
}

/** Where the crew met the patient, and who brought them. */
export function ContactArrivalStep({
  data,
  onUpdate,
  eventId,
  onAutoAdvance,
  missed,
}: ContactArrivalStepProps) {
  const { contactPoint, arrivalMethod, linkedUnitId, linkedIncidentId } = data;
  // `null` and `undefined` differ here: for a field contact, `null` brings up the facility
  // question, while `undefined` shows neither that question nor the unit card.
  const ownUnit = useOwnUnit(eventId);
  // Called here and not inside the question, so that the list loads and the shift's facility can
  // be preselected while the question is hidden.
  const facilities = useFacilities(eventId, data, onUpdate);
  const isField = contactPoint === 'field_contact';
  const isTent = contactPoint === 'tent_arrival';

  // The unit's present call isn't that of a patient who was seen earlier, and a call that was linked by hand stays.
  const keepsCall =
    missed.seenAround || data.seenAt || (linkedIncidentId !== '' && linkedIncidentId !== ownUnit?.call?.id);

  // Builds the link fields for a unit, or empties them when there is none. Under `keepsCall` the
  // incident fields are missing from the change, so `onUpdate` leaves them alone. For example,
  // with the unit on call A and no earlier sighting, a chart linked to A loses that link on a
  // switch to the tent, but a chart linked to B keeps B. A call numbered 1042 without a type is
  // labelled "#1042 · Unknown".
  const linksTo = (unit: typeof ownUnit): Partial<IntakeWizardData> => ({
    linkedUnitId: unit?.id ?? '',
    linkedUnitName: unit?.name ?? '',
    ...(!keepsCall && {
      linkedIncidentId: unit?.call?.id ?? '',
      linkedIncidentLabel: unit?.call ? `#${unit.call.incidentNum} · ${unit.call.callType || 'Unknown'}` : '',
    }),
  });

  // Covers a unit that becomes known only after the field contact was chosen, when the select
  // handler had nothing to link. The check for an empty `linkedUnitId` keeps an existing link from
  // being replaced and the step from advancing again. As an effect event it reads the latest
  // answers without making the effect depend on them.
  const linkOwnUnit = useEffectEvent(() => {
    if (isField && ownUnit && !linkedUnitId) {
      onUpdate(linksTo(ownUnit));
      onAutoAdvance();
    }
  });
  // Depends on the id alone, so a new call on the same unit neither links again nor moves the
  // wizard on.
  useEffect(() => linkOwnUnit(), [ownUnit?.id]);

  // The arrival method is emptied because it is asked only for a tent arrival, and the unit link
  // is rebuilt: the user's own unit for a field contact, none otherwise. The facility link is left
  // as it is.
  function handleContactPointSelect(key: IntakeWizardData['contactPoint']) {
    const unit = key === 'field_contact' ? ownUnit : null;
    // Must run before `onAutoAdvance`. The wizard cancels its pending advance on a change that
    // contains `arrivalMethod`, so the opposite order would cancel the advance just started.
    onUpdate({
      contactPoint: key,
      arrivalMethod: '',
      ...linksTo(unit),
    });
    // Without a unit there is still something to answer or to wait for, so the step stays open.
    if (unit) onAutoAdvance();
  }

  return (
    <StepPanel>
      <SeenAtQuestion {...missed} value={data.seenAt} onChange={(seenAt) => onUpdate({ seenAt })} />
      <Question label="Where is the patient?">
        <ChoiceTiles
          label="Where is the patient?"
          options={CONTACT_POINTS}
          value={contactPoint}
          onChoose={handleContactPointSelect}
        />
      </Question>
      {isField && ownUnit && linkedUnitId !== '' && <OwnUnitCard name={ownUnit.name} type={ownUnit.type} />}
      {(isTent || (isField && ownUnit === null)) && (
        <FacilityQuestion {...{ data, onUpdate, isField }} facilities={facilities} />
      )}
      {isTent && <ArrivalQuestion {...{ data, onUpdate, eventId, onAutoAdvance }} method={arrivalMethod} />}
      {contactPoint !== '' && <IncidentQuestion {...{ data, onUpdate, eventId }} />}
    </StepPanel>
  );
}

function OwnUnitCard({ name, type }: { name: string; type: string }) {
  // `tint` needs the resolved color, whereas the border and the icon take the token's name.
  const success = useColor('success');
  return (
    <Row gap="md" pad="md" radius="md" background={tint(success, '15')} border="success">
      <Icon name="checkmark-circle" size={26} color="success" />
      <Column fill gap={2}>
        <Text size="action" weight="semiBold">{`Creating chart as ${name}`}</Text>
        {type !== '' && (
          <Text size="note" color="textSecondary">
            {type}
          </Text>
        )}
      </Column>
    </Row>
  );
}

interface ArrivalQuestionProps extends Omit<ContactArrivalStepProps, 'missed'> {
  method: IntakeWizardData['arrivalMethod'];
}

function ArrivalQuestion({ data, onUpdate, eventId, onAutoAdvance, method }: ArrivalQuestionProps) {
  const { arrivalStaffDetail, linkedUnitId, linkedUnitName } = data;

  // Each method keeps only the detail that belongs to it: the linked unit, the staff text, or
  // neither. Pressing the chosen method again therefore loses nothing, while a switch from unit to
  // staff empties the unit's id and name.
  function handleArrivalMethodSelect(key: IntakeWizardData['arrivalMethod']) {
    const isUnit = key === 'Halvoric Unit';
    const isStaff = key === 'Event Staff';
    onUpdate({
      arrivalMethod: key,
      linkedUnitId: isUnit ? linkedUnitId : '',
      linkedUnitName: isUnit ? linkedUnitName : '',
      arrivalStaffDetail: isStaff ? arrivalStaffDetail : '',
    });
    // The other two methods open a follow-up. Picking a unit there advances by itself; the staff
    // text is optional, so the user leaves with the Next button.
    if (!isUnit && !isStaff) onAutoAdvance();
  }

  return (
    <>
      <Question
        label="How did the patient arrive?"
        help={method ? undefined : 'Required — select how the patient arrived'}
      >
        <View role="radiogroup" aria-label="How did the patient arrive?">
          <Columns width="text" most={2} gapY={spacing.sm}>
            {ARRIVAL_METHODS.map(({ key, label, description, icon }) => (
              <ChoiceCard
                key={key}
                title={label}
                icon={icon}
                hint={description}
                isChosen={key === method}
                onPress={() => handleArrivalMethodSelect(key)}
              />
            ))}
          </Columns>
        </View>
      </Question>
      {method === 'Event Staff' && (
        <FollowUp>
          <Column gap="sm">
            <Text size="label" color="textSecondary">
              Optional — e.g. event security company, production, environmental services
            </Text>
            <TextEditorRow
              label="Who brought them in?"
              title="Who Brought Them In?"
              fieldKey="arrivalStaffDetail"
              value={arrivalStaffDetail}
              placeholder="e.g. Event security, Production, EVS..."
              editorPlaceholder="e.g. Event security company, Production, Environmental Services"
              icon="people-outline"
              multiline={false}
              onEdited={(value) => onUpdate({ arrivalStaffDetail: value })}
            />
          </Column>
        </FollowUp>
      )}
      {method === 'Halvoric Unit' && (
        <FollowUp>
          <UnitQuestion {...{ data, onUpdate, eventId, onAutoAdvance }} />
        </FollowUp>
      )}
    </>
  );
}

function UnitQuestion({ data, onUpdate, eventId, onAutoAdvance }: Omit<ContactArrivalStepProps, 'missed'>) {
  const { navigate } = useNavigation();
  // Id and name are written in one change, so that the shown name belongs to the linked id. The
  // advance waits until here because choosing the unit method alone doesn't say which unit it was.
  const expectUnit = usePickerResult(pickedUnit, ({ unitId, unitName }) => {
    onUpdate({ linkedUnitId: unitId, linkedUnitName: unitName });
    onAutoAdvance();
  });
  return (
    <Question label="Which unit brought the patient?">
      <PickRow
        label="Unit"
        value={data.linkedUnitName}
        placeholder="Select unit..."
        icon="medkit-outline"
        onPress={() => {
          // The choice is made on another screen and arrives through the handler above, not from
          // `navigate`, so the handler is readied first.
          expectUnit();
          navigate('UnitPicker', { eventId, currentUnitId: data.linkedUnitId });
        }}
        clear={{
          label: 'Clear unit selection',
          onPress: () => onUpdate({ linkedUnitId: '', linkedUnitName: '' }),
        }}
      />
    </Question>
  );
}

/**
 * Linking an incident is optional and never advances the step. A picked incident that differs from
 * the own unit's call makes `keepsCall` true in the step, so a later change of contact point
 * leaves it in place.
 */
function IncidentQuestion({ data, onUpdate, eventId }: StepProps & { eventId: string }) {
  const { navigate } = useNavigation();
  const expectIncident = usePickerResult(pickedIncident, ({ incidentId, incidentLabel }) =>
    onUpdate({ linkedIncidentId: incidentId, linkedIncidentLabel: incidentLabel }),
  );
  return (
    <Question label="CAD Incident">
      <PickRow
        label="CAD Incident"
        value={data.linkedIncidentLabel}
        placeholder="Link incident (optional)..."
        icon="link-outline"
        onPress={() => {
          expectIncident();
          navigate('IncidentPicker', { eventId, currentIncidentId: data.linkedIncidentId });
        }}
        clear={{
          label: 'Remove incident link',
          // With the id empty, the link no longer counts as made by hand. Unless the patient was
          // seen earlier, choosing the field contact again can link the unit's call once more.
          onPress: () => onUpdate({ linkedIncidentId: '', linkedIncidentLabel: '' }),
        }}
      />
    </Question>
  );
}
