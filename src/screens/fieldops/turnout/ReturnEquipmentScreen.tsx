/*
 * Lets the user choose which of a person's items come back and sends the choice, with a witness's
 * signature if the narcotics kit is among them. The entry holds what the user chose, while `held`
 * is the latest reading of the turnout; items, chosen and hasKit are worked out from the two at
 * each render. Saving, drafts and messages run through useSave, and the footer's button starts it.
 */
import { useState } from 'react';

import { returnablesOf } from '@/api/turnout/equipment';
import {
  lookAgainAtTurnouts,
  providerTurnout,
  returnItems,
  type CrewTurnout,
  type ReturnableItem,
} from '@/api/turnout/turnouts';
import { Button } from '@/components/basics/Button';
import { Text } from '@/components/basics/Text';
import { FormFields } from '@/components/forms/FormFields';
import { useSave } from '@/components/forms/useSave';
import { RowGroup } from '@/components/lists/RowGroup';
import { SwitchRow } from '@/components/lists/SwitchRow';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { EmptyState } from '@/components/states/EmptyState';
import { NotLoaded } from '@/components/states/NotLoaded';
import { useLoaded } from '@/contexts/data/useLoaded';
import { useAuth } from '@/contexts/session/AuthProvider';
import type { ScreenProps } from '@/lib/navigation/routes';
import { toggled } from '@/lib/toggled';
import { countOf } from '@/lib/text/countOf';

import type { FieldOpsRoutes } from '../routes';
import { forCrewTurnout } from './access';
import { missingOf, signedNow, stillThere, WitnessFields, type Witness } from './WitnessFields';

type Props = ScreenProps<FieldOpsRoutes, 'ReturnEquipment'>;

/** Takes back what somebody carries, all of it or some. */
export const ReturnEquipmentScreen = forCrewTurnout(ReturnForm);

/**
 * All that the user enters, kept in one object so that useSave can store and restore it as one
 * draft.
 */
interface Entry {
  /**
   * Keys only. The items' labels and icons come from the current turnout.
   */
  chosen: ReturnableItem[];
  witness: Witness | null;
}

function ReturnForm({ route, navigation }: Props) {
  const { eventId, providerId } = route.params;
  // Given to WitnessFields together with providerId as excludeIds, so neither the person taking
  // the equipment nor the one returning it is offered as the witness.
  const ownId = useAuth().user?.userId ?? '';
  const reading = useLoaded(providerTurnout(eventId, providerId));
  const { data: held } = reading;
  const [entry, setEntry] = useState<Entry>({ chosen: [], witness: null });
  // Merges into the state before it, so two changes in a row don't overwrite each other: choosing
  // an item keeps the witness.
  const change = (changes: Partial<Entry>) => setEntry((before) => ({ ...before, ...changes }));

  // Any status but active gives an empty list, just as a missing turnout does, and the form then
  // says "Nothing to return".
  const items = held?.status === 'active' ? returnablesOf(held) : [];
  // A colleague may have taken something back meanwhile.
  const chosen = entry.chosen.filter((key) => items.some((item) => item.key === key));
  // Looks at the filtered choice. If a draft holds the kit and one more item, and the kit is
  // already back, only the other item is left and no witness is asked for.
  const hasKit = chosen.includes('narcotics_kit');

  // A restored draft passes its witness through stillThere, so an old signature becomes null and
  // has to be given again, while the chosen items stay. The draft's key holds event and person,
  // which keeps two people's returns apart.
  const { save, isSending } = useSave(
    async (requestId) => {
      // Without a turnout there is no id to send, so this stops before any request.
      if (!held) return false;
      // Checked at the moment of sending, because the form may have been open for long since the
      // signature. signedNow throws if it is too old, and as it stands before the try, that error
      // goes straight to useSave without a new look at the turnouts.
      const witness = hasKit ? signedNow(entry.witness) : undefined;
      try {
        await returnItems(held.id, chosen, { requestId, witness });
      } catch (error) {
        // The failure may come from a colleague's return in between. A fresh reading drops such
        // items from the choice, so the next try sends only what is still held.
        lookAgainAtTurnouts();
        // Thrown on so that useSave learns of the failure; swallowed here, it would pass for a
        // success.
        throw error;
      }
    },
    {
      entry: [entry, (draft) => setEntry({ ...draft, witness: stillThere(draft.witness) })],
      hasChanges: chosen.length > 0,
      draftKey: `return:${eventId}:${providerId}`,
      isNew: true,
      failureTitle: 'Return Failed',
      success: () => ['Returned', 'Equipment has been returned.'],
      then: navigation.goBack,
    },
  );

  // The button needs at least one item and, with the kit, a missingOf result of exactly false.
  // "All" replaces the choice with the keys of the current items. An undefined `held` is not
  // loaded yet, whereas null is an answer and goes on to the form.
  return (
    <Screen
      oldSince={reading.oldSince}
      header={
        <ScreenHeader
          title="Return Equipment"
          onClose={navigation.goBack}
          rightLabel="All"
          rightDisabled={items.length === 0 || isSending}
          onRightPress={() => change({ chosen: items.map(({ key }) => key) })}
        />
      }
      footer={
        <Button
          label={`Return ${countOf(chosen.length, 'Item')}`}
          busy={isSending}
          disabled={chosen.length === 0 || (hasKit && missingOf(entry.witness) !== false)}
          missing={hasKit && missingOf(entry.witness)}
          onPress={() => void save()}
        />
      }
    >
      {held === undefined ? (
        <NotLoaded {...reading} />
      ) : (
        <FormFields isSaving={isSending} gap="md">
          <Items
            held={held}
            items={items}
            chosen={chosen}
            onChoose={(key) => change({ chosen: toggled(chosen, key) })}
          />
          {hasKit && (
            <WitnessFields
              title="Narcotics Return Witness"
              signatureTitle="Return Witness Signature"
              fieldKey="returnNarcoticsSignature"
              witness={entry.witness}
              onChange={(witness) => change({ witness })}
              excludeIds={[ownId, providerId]}
            />
          )}
        </FormFields>
      )}
    </Screen>
  );
}

interface ItemsProps {
  held: CrewTurnout | null;
  items: ReturnType<typeof returnablesOf>;
  chosen: readonly ReturnableItem[];
  /**
   * Gets one key and turns it on or off. The parent toggles it in the filtered choice, so stale
   * keys drop out of the entry at the first tap.
   */
  onChoose: (key: ReturnableItem) => void;
}

/**
 * Holds no state: each switch shows whether its key is in `chosen`. The heading falls back to
 * 'Crew Member' when there is no turnout to name anybody.
 */
function Items({ held, items, chosen, onChoose }: ItemsProps) {
  return (
    <>
      <Text size="heading" weight="semiBold" heading={2}>
        {held?.providerName ?? 'Crew Member'}
      </Text>
      {items.length === 0 && <EmptyState icon="checkmark-circle-outline" title="Nothing to return" />}
      {items.length > 0 && (
        <RowGroup>
          {items.map(({ key, icon, label }) => (
            <SwitchRow
              key={key}
              icon={icon}
              title={label}
              value={chosen.includes(key)}
              onValueChange={() => onChoose(key)}
            />
          ))}
        </RowGroup>
      )}
    </>
  );
}
