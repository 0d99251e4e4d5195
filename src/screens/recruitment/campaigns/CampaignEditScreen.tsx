/*
 * Edits the title, details, positions and state of a campaign, for a new posting as well as an
 * existing one. Whether the route carries a campaign decides the mode: it sets the starting
 * values, the draft key and which request is sent. Saving first checks the whole form, then goes
 * through useForm, which passes the changes to an update or the full values to a creation. The
 * saved campaign is left in savedCampaign before the screen closes, where the detail screen picks
 * it up.
 */
import { useState } from 'react';

import {
  campaign as campaignOf,
  CAMPAIGN_POSITIONS,
  CAMPAIGN_STATE_CODES,
  createCampaign,
  updateCampaign,
  type Campaign,
  type CampaignInput,
} from '@/api/recruitment/campaigns';
import { Section } from '@/components/basics/SectionTitle';
import { ChipSelect } from '@/components/fields/ChipSelect';
import { FormField } from '@/components/fields/FormField';
import { FormFields } from '@/components/forms/FormFields';
import { useForm } from '@/components/forms/useForm';
import { OptionRow } from '@/components/lists/OptionRow';
import { RowGroup } from '@/components/lists/RowGroup';
import { Columns } from '@/components/screen/Columns';
import { FRAME_WIDTHS } from '@/components/screen/frameWidths';
import { NoRecord } from '@/components/screen/NoRecord';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { DeletedMeanwhile } from '@/components/states/DeletedMeanwhile';
import { ErrorBanner } from '@/components/states/ErrorBanner';
import { useLoaded } from '@/contexts/data/useLoaded';
import type { ScreenProps } from '@/lib/navigation/routes';
import { toggled } from '@/lib/toggled';
import { loadNow } from '@/services/data/reads';

import type { RecruitmentRoutes } from '../routes';
import { savedCampaign } from './savedCampaign';

/** The server refuses longer texts. */
const MAX_TITLE_LENGTH = 500;
const MAX_DETAILS_LENGTH = 50_000;

/**
 * The starting point of a new posting. It fails whatIsMissing, so an untouched new form can't be
 * saved.
 */
const EMPTY: CampaignInput = { title: '', detailsAndRequirements: '', positions: [], state: '' };

/** Writes a new job posting, or changes one: then only what was changed is sent. */
export function CampaignEditScreen({
  route,
  navigation,
}: ScreenProps<RecruitmentRoutes, 'RecruitmentCampaignEdit'>) {
  const opened = route.params?.campaign;
  const { data } = useLoaded(opened && campaignOf(opened.id));
  // Undefined means not loaded yet, so the campaign from the route fills the form at once. Null
  // means that it's gone and must stay null: with ?? instead of this test, a deleted campaign
  // would look as if it still existed.
  const stored = data === undefined ? opened : data;
  const [problem, setProblem] = useState<string | null>(null);
  // An update sends only the changed fields, so it leaves the others as they are on the server. A
  // creation sends the full values along with the id that the form supplies.
  const form = useForm(
    opened ? stored && inputOf(stored) : EMPTY,
    (changes, values, id) =>
      opened ? updateCampaign(opened.id, trimmed(changes)) : createCampaign(trimmed(values), id),
    {
      draftKey: opened ? `campaign ${opened.id}` : 'new campaign',
      isNew: !opened,
      readAgain: opened && (async () => inputOf((await loadNow(campaignOf(opened.id))) ?? opened)),
      failureMessage: 'Could not save the campaign.',
      then(campaign) {
        // Must come before goBack, because the detail screen looks for the saved campaign when it
        // gets focus again.
        savedCampaign.set(campaign);
        navigation.goBack();
      },
    },
  );
  const { values } = form;
  // The form has no values if the campaign is gone and nothing typed is left to keep. With unsaved
  // text it keeps its values, so the fields stay and the text can be copied.
  if (!values) {
    return <NoRecord title="Edit Campaign" icon="megaphone-outline" missing="Campaign not found." />;
  }
  const { positions, state } = values;

  function save() {
    // Checks the full values, not just the changes, since a required field may be one that wasn't
    // touched. The assertion holds because the screen has returned above if there are no values.
    const found = whatIsMissing(values!);
    setProblem(found);
    if (found) return;
    // With nothing changed there is nothing to send, so Save simply closes the screen.
    if (form.hasChanges) void form.save();
    else navigation.goBack();
  }
  const toggle = (position: string) => form.set('positions', toggled(positions, position));
  return (
    <Screen
      maxWidth={FRAME_WIDTHS.wide}
      header={
        <ScreenHeader
          title={opened ? 'Edit Campaign' : 'New Campaign'}
          onBack={navigation.goBack}
          rightLabel="Save"
          rightBusy={form.isSaving}
          rightDisabled={form.isGone}
          onRightPress={save}
        />
      }
      footer={form.isGone ? <DeletedMeanwhile /> : problem && <ErrorBanner message={problem} />}
    >
      <FormFields isSaving={form.isSaving}>
        <FormField
          label="Title"
          placeholder="e.g. NY Summer Festival Medics"
          maxLength={MAX_TITLE_LENGTH}
          {...form.field('title')}
        />
        <FormField
          label="Details & requirements"
          multiline
          placeholder="What the role involves, required certs, pay range…"
          maxLength={MAX_DETAILS_LENGTH}
          {...form.field('detailsAndRequirements')}
        />
        <Columns most={2}>
          <RowGroup title="Positions">
            {CAMPAIGN_POSITIONS.map((position) => (
              <OptionRow
                key={position}
                label={position}
                isOneOfMany
                selected={positions.includes(position)}
                onPress={() => toggle(position)}
              />
            ))}
          </RowGroup>
          <Section title="State">
            <ChipSelect
              options={CAMPAIGN_STATE_CODES}
              value={state}
              isKept
              onChange={(chosen) => form.set('state', chosen)}
            />
          </Section>
        </Columns>
      </FormFields>
    </Screen>
  );
}

/**
 * Picks just the editable fields, so that id, clicks, status and the like don't enter the form or
 * count as changes.
 */
const inputOf = ({ title, detailsAndRequirements, positions, state }: Campaign): CampaignInput => ({
  title,
  detailsAndRequirements,
  positions,
  state,
});

/**
 * Returns the first problem only, in the order title, positions, state; null means that the form
 * can be saved. Empty details are accepted.
 */
function whatIsMissing({ title, positions, state }: CampaignInput): string | null {
  if (!title.trim()) return 'Title is required.';
  if (positions.length === 0) return 'Pick at least one position.';
  return state ? null : 'Pick a state.';
}

/**
 * Works on full values and on partial changes alike, because it only visits the fields present. {
 * title: ' Night medics ' } becomes { title: 'Night medics' } without gaining other fields, and
 * the list of positions passes through as it is.
 */
function trimmed<Input extends Partial<CampaignInput>>(input: Input): Input {
  const texts = Object.entries(input).map(([name, value]) => [
    name,
    typeof value === 'string' ? value.trim() : value,
  ]);
  return Object.fromEntries(texts) as Input;
}
