/*
 * Edits the texts of a draft bingo card and ends the draft by publishing or deleting it. The texts
 * live in one form by cell number, and `listOf` turns them into the ordered list that the API
 * functions take. Publishing has to save first, since `publishGame` gets only the game's id. A
 * suggested item goes into the form and not to the server, so it still has to be saved like a
 * typed one.
 */
import { useEffect, useState, type ReactElement } from 'react';

import {
  deleteGame,
  generateBingoItem,
  publishGame,
  updateGameItems,
  type BingoGameRecord,
} from '@/api/bingo/games';
import { ITEM_COUNT } from '@/api/bingo/rules';
import { Column, Disc, Row } from '@/components/basics/Box';
import { Button } from '@/components/basics/Button';
import { ButtonPair } from '@/components/basics/ButtonPair';
import { IconButton } from '@/components/basics/IconButton';
import { Section } from '@/components/basics/SectionTitle';
import { Spinner } from '@/components/basics/Spinner';
import { Text } from '@/components/basics/Text';
import { FramedTextField } from '@/components/fields/TextField';
import { useForm, type Form } from '@/components/forms/useForm';
import { useSending } from '@/components/forms/useSending';
import { Screen } from '@/components/screen/Screen';
import { askFirst } from '@/services/ask';

interface BingoSetupViewProps {
  game: BingoGameRecord;
  eventName: string;
  header: ReactElement;
  /**
   * Should keep its identity between renders, as an effect below depends on it and would otherwise
   * report each time.
   */
  onUnsaved: (hasChanges: boolean) => void;
}

/** The card's texts by cell number, so that two people who write at once each keep theirs. */
type Items = Record<string, string>;

const CELLS = Array.from({ length: ITEM_COUNT }, (_, cell) => String(cell));
/**
 * Cells count from zero and labels from one, so cell "0" is "Item 1".
 */
const LABELS = Object.fromEntries(CELLS.map((cell, index) => [cell, `Item ${index + 1}`]));
/**
 * Yields one entry for each cell, whatever is missing. With only cell "2" filled, the list begins
 * with two empty strings and then that text; leaving them out would move the text into the first
 * cell.
 */
const listOf = (items: Items) => CELLS.map((cell) => items[cell] ?? '');

/** Where a card is written. */
export function BingoSetupView({ game, eventName, header, onUnsaved }: BingoSetupViewProps) {
  // A game with fewer items than cells gets empty strings for the rest, so the form starts with a
  // value for each cell.
  const record = Object.fromEntries(CELLS.map((cell, index) => [cell, game.items[index] ?? '']));
  // Each save hands over the list of all cells, not only the changed ones. The game's id in
  // `draftKey` keeps the drafts of different games apart.
  const form = useForm<Items>(record, (_, items) => updateGameItems(game.id, listOf(items)), {
    labels: LABELS,
    draftKey: `bingo ${game.id}`,
    failureTitle: 'Error',
    failureMessage: 'Failed to save draft.',
  });
  // Tracks publishing alone; saving and deleting run through the form. The footer therefore has to
  // look at both to know whether it is busy.
  const ending = useSending();
  const items = listOf(form.values ?? record);
  // Blank texts don't count: "Lost shoe", a few spaces and an empty string make one filled item.
  const filled = items.filter((item) => item.trim()).length;
  const isBusy = form.isSaving || ending.isSending;
  // False while a save or the publishing is under way, so that the parent doesn't take the user's
  // own publishing for a colleague's and warn of lost changes.
  const isUnsaved = form.hasChanges && !isBusy;
  useEffect(() => onUnsaved(isUnsaved), [onUnsaved, isUnsaved]);

  async function publish() {
    // Stops if the save fails, because publishing would then put out the card without the latest
    // texts.
    if (form.hasChanges && !(await form.save())) return;
    await ending.run(() => publishGame(game.id), {
      failureTitle: 'Error',
      failureMessage: 'Failed to publish game.',
    });
  }
  const discard = () =>
    form.finish(() => deleteGame(game.id), {
      failureTitle: 'Error',
      failureMessage: 'Failed to delete game.',
    });

  return (
    <Screen
      header={header}
      footer={
        <Row gap="sm" align="end">
          <IconButton
            icon="trash-outline"
            label="Delete draft"
            color="destructive"
            disabled={isBusy}
            onPress={() =>
              askFirst('Delete Draft?', 'This will permanently delete the draft bingo game.', {
                yes: 'Delete',
                isDestructive: true,
                then: discard,
              })
            }
          />
          <Column fill>
            <ButtonPair>
              <Button
                kind="secondary"
                label="Save Draft"
                busy={form.isSaving}
                disabled={isBusy || !form.hasChanges}
                onPress={() => void form.save()}
              />
              <Button
                kind="done"
                label="Publish"
                busy={isBusy}
                disabled={filled < ITEM_COUNT}
                onPress={() =>
                  askFirst(
                    'Publish Game?',
                    "Once published, all facility staff at this event can see the bingo board and start playing. You won't be able to edit items after publishing.",
                    { yes: 'Publish', then: publish },
                  )
                }
              />
            </ButtonPair>
          </Column>
        </Row>
      }
    >
      <Section
        icon="pencil"
        title="Set Up Bingo Card"
        hint="Enter 24 short items for the bingo card. Think: funny scenarios, patient types, staff moments, festival chaos."
      >
        <Progress filled={filled} />
      </Section>
      <ItemFields form={form} eventName={eventName} />
    </Screen>
  );
}

/**
 * If 24 items are wanted, 18 filled ones give a width of 75%. The color changes at the full count,
 * which is also when "Publish" becomes available.
 */
function Progress({ filled }: { filled: number }) {
  return (
    <Column gap="xs">
      <Column background="inputBackground" style={{ height: 6, borderRadius: 3, overflow: 'hidden' }}>
        <Column
          background={filled === ITEM_COUNT ? 'success' : 'primary'}
          style={{ height: 6, width: `${(filled / ITEM_COUNT) * 100}%` }}
        />
      </Column>
      <Text size="note" color="textSecondary">{`${filled}/${ITEM_COUNT} items filled`}</Text>
    </Column>
  );
}

function ItemFields({ form, eventName }: { form: Form<Items>; eventName: string }) {
  // One request at a time serves the whole list. While it runs, no other row can ask, and `asked`
  // tells which one shows the spinner.
  const asking = useSending();
  const [asked, setAsked] = useState<string>();
  // Sends the texts as they stand in the form, unsaved ones included, together with the event's
  // name.
  function suggest(cell: string) {
    setAsked(cell);
    void asking.run(() => generateBingoItem(listOf(form.values ?? {}), eventName), {
      failureTitle: 'AI Error',
      explain: () => ({ message: 'Could not generate item. Try again.' }),
      // An empty answer leaves the cell as it was.
      then: (item) => item && form.set(cell, item),
    });
  }
  return (
    <Column gap="sm">
      {CELLS.map((cell, index) => {
        // `asked` keeps its value after the answer, so it counts only while a request runs. The
        // row's field is read-only for that time, so the suggestion can't replace something typed
        // during the wait.
        const isAsked = asking.isSending && cell === asked;
        return (
          <Row key={cell} gap="sm">
            <Disc size={28} background="inputBackground" aria-hidden>
              <Text size="note" weight="semiBold" color="textSecondary" maxFontSizeMultiplier={1.3}>
                {index + 1}
              </Text>
            </Disc>
            <FramedTextField
              {...form.field(cell)}
              {...(isAsked && { readOnly: true })}
              accessibilityLabel={`Bingo item ${index + 1}`}
              placeholder={`Bingo item ${index + 1}...`}
              maxLength={50}
              autoCapitalize="words"
              returnKeyType="next"
              style={{ flex: 1, minWidth: 0 }}
            />
            {isAsked ? (
              <Spinner style={{ width: 48 }} />
            ) : (
              <IconButton
                icon="sparkles"
                label={`Suggest item ${index + 1}`}
                color="accent"
                disabled={asking.isSending}
                onPress={() => suggest(cell)}
              />
            )}
          </Row>
        );
      })}
    </Column>
  );
}
