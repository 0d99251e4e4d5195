import { useState } from 'react';
import { ScrollView, View } from 'react-native';

import type { SupportItemFormValues } from '@/api/support/itemForm';
import { MANUAL_CHAPTERS, MANUAL_FLAG_LABELS, MANUAL_GATEABLE_FLAGS } from '@/api/support/manual';
import type { SupportSection } from '@/api/support/sections';
import { Row } from '@/components/basics/Box';
import { ChoiceChip } from '@/components/fields/ChipSelect';
import { FieldFrame } from '@/components/fields/FieldFrame';
import { FormField } from '@/components/fields/FormField';
import { Segments } from '@/components/fields/Segments';
import { Stepper } from '@/components/fields/Stepper';
import type { Form } from '@/components/forms/useForm';
import { SHOWS_SCROLL_BAR } from '@/components/lists/scrollBar';
import { SwitchRow } from '@/components/lists/SwitchRow';
import { SectionCard } from '@/components/screen/SectionCard';
import { useRowAt } from '@/components/screen/useRowAt';
import { toggled } from '@/lib/toggled';
import { whileSeen } from '@/lib/whileSeen';

import { LinkedUserField } from './LinkedUserField';
import { TALL } from './tall';

interface FieldsProps {
  form: Form<SupportItemFormValues>;
  values: SupportItemFormValues;
}

/** The fields that only items of this section have. Some sections have none. */
export function SectionFields({ section, ...fields }: FieldsProps & { section: SupportSection }) {
  switch (section) {
    case 'contacts':
      return <ContactFields {...fields} />;
    case 'departments':
      return <DepartmentFields {...fields} />;
    case 'policies':
      return <PolicyFields {...fields} />;
    case 'manual':
      return <ManualFields {...fields} />;
    case 'escalation':
      return <EscalationFields {...fields} />;
    default:
      return null;
  }
}

function ContactFields({ form, values }: FieldsProps) {
  return (
    <SectionCard title="CONTACT INFO">
      <FormField
        label="Phone"
        placeholder="e.g. 212-555-0100"
        keyboardType="phone-pad"
        {...form.field('phone')}
      />
      <FormField label="Availability" placeholder="e.g. Mon–Fri 9am–5pm" {...form.field('availability')} />
      <SwitchRow
        isFlush
        title="Can Call"
        value={values.canCall}
        onValueChange={(canCall) => form.set('canCall', canCall)}
      />
      <SwitchRow
        isFlush
        title="Can Text"
        value={values.canText}
        onValueChange={(canText) => form.set('canText', canText)}
      />
      <LinkedUserField values={values} onChange={form.change} />
    </SectionCard>
  );
}

const METHODS = [
  { key: 'phone', label: 'PHONE' },
  { key: 'email', label: 'EMAIL' },
  { key: 'sms', label: 'SMS' },
];

function DepartmentFields({ form, values }: FieldsProps) {
  return (
    <SectionCard title="DEPARTMENT CONTACT">
      <FieldFrame label="Contact Method">
        <Segments
          label="Contact Method"
          options={METHODS}
          value={values.contactMethod}
          onChange={(method) => form.set('contactMethod', method)}
        />
      </FieldFrame>
      <FormField
        label="Contact Value"
        placeholder="Phone number, email, or SMS number"
        {...form.field('contactValue')}
      />
      <FormField label="Hours" placeholder="e.g. 24/7 or Mon–Fri 8am–6pm" {...form.field('hours')} />
      <FormField
        label="Best For (comma-separated)"
        placeholder="e.g. Scheduling, Payroll"
        {...form.field('bestFor')}
      />
    </SectionCard>
  );
}

function PolicyFields({ form }: FieldsProps) {
  return (
    <SectionCard title="POLICY LINK">
      <FormField
        label="URL"
        placeholder="https://..."
        keyboardType="url"
        autoCapitalize="none"
        autoCorrect={false}
        {...form.field('url')}
      />
      <FormField label="Category" placeholder="e.g. HR, Safety" {...form.field('category')} />
    </SectionCard>
  );
}

function EscalationFields({ form }: FieldsProps) {
  return (
    <SectionCard title="ESCALATION STEPS">
      <FormField
        label="Steps (one per line)"
        placeholder={'Call supervisor\nDocument the incident\nNotify medical director'}
        multiline
        style={TALL}
        {...form.field('steps')}
      />
      <FormField
        label="Who To Call"
        placeholder="e.g. On-call Medical Director"
        {...form.field('whoToCall')}
      />
    </SectionCard>
  );
}

const MOST_LEVEL = 10;

function ManualFields({ form, values }: FieldsProps) {
  const { manualChapter, manualRequiredLevel: level, manualRequiredFlags: flags } = values;
  return (
    <SectionCard title="MANUAL SETTINGS">
      <ChapterField value={manualChapter} onChange={(chapter) => form.set('manualChapter', chapter)} />
      <FieldFrame
        label="Required Level"
        hidesLabel
        helperText={`User must be at least Level ${level} to see this article.`}
      >
        <Stepper
          label="Required Level"
          lessLabel="Decrease level"
          moreLabel="Increase level"
          display={String(level)}
          value={level}
          min={1}
          max={MOST_LEVEL}
          onChange={(next) => form.set('manualRequiredLevel', next)}
        />
      </FieldFrame>
      <FieldFrame
        label="Required Permission Flags"
        helperText="User must have ALL selected flags to see this article. Empty = no flag requirement."
      >
        <Row wrap gap="sm">
          {MANUAL_GATEABLE_FLAGS.map((flag) => (
            <ChoiceChip
              key={flag}
              isOneOfMany
              label={MANUAL_FLAG_LABELS[flag]}
              isChosen={flags.includes(flag)}
              onPress={() => form.set('manualRequiredFlags', toggled(flags, flag))}
            />
          ))}
        </Row>
      </FieldFrame>
      <FormField
        label="Tags (comma-separated)"
        placeholder="e.g. shifts, claim, request"
        autoCapitalize="none"
        {...form.field('manualTags')}
      />
    </SectionCard>
  );
}

function ChapterField({ value, onChange }: { value: string; onChange: (chapter: string) => void }) {
  const [chosenX, setChosenX] = useState<number>();
  const row = useRowAt(chosenX);
  return (
    <FieldFrame label="Chapter">
      <ScrollView
        ref={row}
        horizontal
        keyboardShouldPersistTaps="handled"
        showsHorizontalScrollIndicator={SHOWS_SCROLL_BAR}
      >
        <Row gap="sm" role="radiogroup" aria-label="Chapter">
          {MANUAL_CHAPTERS.map(({ key, title }) => {
            const isChosen = key === value;
            return (
              <View key={key} onLayout={whileSeen(({ x }) => isChosen && setChosenX(x))}>
                <ChoiceChip label={title} isChosen={isChosen} onPress={() => onChange(key)} />
              </View>
            );
          })}
        </Row>
      </ScrollView>
    </FieldFrame>
  );
}
