import { useRef, useState } from 'react';

import { buildMetadata, EMPTY_ITEM, itemToForm, type SupportItemFormValues } from '@/api/support/itemForm';
import {
  createSupportItem,
  fetchSupportItem,
  sectionItems,
  updateSupportItem,
  type SupportItem,
  type SupportItemInput,
} from '@/api/support/items';
import type { SupportSection } from '@/api/support/sections';
import { Text } from '@/components/basics/Text';
import { FormField } from '@/components/fields/FormField';
import { FormFields } from '@/components/forms/FormFields';
import { useForm, type Form } from '@/components/forms/useForm';
import { RowGroup } from '@/components/lists/RowGroup';
import { SwitchRow } from '@/components/lists/SwitchRow';
import { MarkdownBody } from '@/components/markdown/MarkdownBody';
import { NoRecord } from '@/components/screen/NoRecord';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { SectionCard } from '@/components/screen/SectionCard';
import { DeletedMeanwhile } from '@/components/states/DeletedMeanwhile';
import { useLoaded } from '@/contexts/data/useLoaded';
import type { ScreenProps } from '@/lib/navigation/routes';
import { showAlert } from '@/services/alert';

import type { SupportRoutes } from '../routes';
import { forEditors } from './access';
import { SectionFields } from './SectionFields';
import { TALL } from './tall';

type Props = ScreenProps<SupportRoutes, 'SupportContentForm'>;

export const SupportContentFormScreen = forEditors(ItemForm);

/** Adds or edits an item of the support hub or the manual, with the fields of its section. */
function ItemForm({ route, navigation }: Props) {
  const { section, item } = route.params;
  const form = useItemForm(section, item, navigation.goBack);
  const [isPreviewed, setPreviewed] = useState(false);
  const { values, isSaving, isGone } = form;

  if (!values) {
    return <NoRecord title="Edit Item" icon="document-text-outline" missing="Item not found." />;
  }

  function save() {
    const mistake = values!.title.trim() ? tooLong(values!) : 'Title is required.';
    if (mistake) showAlert('Validation', mistake);
    else void form.save();
  }

  return (
    <Screen
      header={
        <ScreenHeader
          title={item ? 'Edit Item' : 'Add Item'}
          onBack={navigation.goBack}
          rightLabel="Save"
          rightBusy={isSaving}
          rightDisabled={isGone}
          onRightPress={save}
        />
      }
      footer={isGone && <DeletedMeanwhile />}
    >
      <FormFields isSaving={isSaving}>
        <SectionCard title="CONTENT">
          <FormField
            label="Title *"
            placeholder="Display label"
            returnKeyType="next"
            {...form.field('title')}
          />
          <FormField
            label={LABELS.subtitle}
            placeholder="Role, period, or secondary label"
            returnKeyType="next"
            {...form.field('subtitle')}
          />
          <FormField
            label={LABELS.body}
            placeholder="Long-form description, answer, or steps prose"
            multiline
            style={TALL}
            {...form.field('body')}
          />
        </SectionCard>
        <SectionFields section={section} form={form} values={values} />
        {section === 'manual' && (
          <RowGroup>
            <SwitchRow
              title="Preview Markdown"
              subtitle="See body rendered exactly as users will see it"
              value={isPreviewed}
              onValueChange={setPreviewed}
            />
          </RowGroup>
        )}
        {section === 'manual' && isPreviewed && <Preview body={values.body} />}
        <RowGroup>
          <SwitchRow
            title="Active"
            subtitle="Hidden from staff when off"
            value={values.active}
            onValueChange={(active) => form.set('active', active)}
          />
        </RowGroup>
      </FormFields>
    </Screen>
  );
}

/** How many letters the server takes. */
const MOST_LETTERS = { title: 500, subtitle: 1000, body: 100_000 };

const LABELS = { title: 'Title', subtitle: 'Subtitle', body: 'Body / Description', steps: 'Steps' };

function tooLong(values: SupportItemFormValues): string | null {
  for (const [name, most] of Object.entries(MOST_LETTERS) as [keyof typeof MOST_LETTERS, number][]) {
    const { length } = [...values[name].trim()];
    if (length > most) {
      return `${LABELS[name]} has ${length.toLocaleString('en-US')} characters. The limit is ${most.toLocaleString('en-US')}.`;
    }
  }
  return null;
}

function Preview({ body }: { body: string }) {
  return (
    <SectionCard title="PREVIEW">
      {body.trim() ? (
        <MarkdownBody source={body} />
      ) : (
        <Text color="textSecondary">Body is empty — fill it in above to see a rendered preview.</Text>
      )}
    </SectionCard>
  );
}

function useItemForm(
  section: SupportSection,
  opened: SupportItem | undefined,
  goBack: () => void,
): Form<SupportItemFormValues> {
  // Somebody else may have changed the item since the list was loaded.
  const { data } = useLoaded(opened ? sectionItems(section) : null);
  const item = data ? (data.find(({ id }) => id === opened?.id) ?? null) : opened;
  const asRead = useRef<SupportItem>(undefined);
  async function readAgain() {
    const now = opened && (await fetchSupportItem(opened.id));
    asRead.current = now ?? undefined;
    return now && itemToForm(now);
  }
  return useForm(
    opened ? item && itemToForm(item) : EMPTY_ITEM,
    async (changes, values, id) => {
      const record = toInput(section, values, (asRead.current ?? item)?.metadata);
      if (!item) await createSupportItem(record, id);
      else if (Object.keys(changes).length > 0) {
        await updateSupportItem(item.id, changedOf(record, changes), asRead.current);
      }
    },
    {
      draftKey: `support item ${opened?.id ?? section}`,
      isNew: !opened,
      readAgain,
      joined: ['body', 'steps'],
      labels: LABELS,
      failureTitle: 'Error',
      failureMessage: 'Failed to save. Please try again.',
      then: goBack,
    },
  );
}

function toInput(
  section: SupportSection,
  values: SupportItemFormValues,
  metadata: SupportItem['metadata'] | undefined,
): SupportItemInput {
  return {
    section,
    title: values.title.trim(),
    subtitle: values.subtitle.trim() || null,
    body: values.body.trim() || null,
    metadata: buildMetadata(section, values, metadata),
    active: values.active,
  };
}

/** The changed fields only, so that what somebody else has changed in other fields stays. */
function changedOf({ section: _, ...record }: SupportItemInput, changes: Partial<SupportItemFormValues>) {
  const { title, subtitle, body, active, ...ofSection } = changes;
  return {
    ...(title !== undefined && { title: record.title }),
    ...(subtitle !== undefined && { subtitle: record.subtitle }),
    ...(body !== undefined && { body: record.body }),
    ...(active !== undefined && { active }),
    ...(Object.keys(ofSection).length > 0 && { metadata: record.metadata }),
  };
}
