import { useState, type ReactNode } from 'react';

import { lookupQuery, type LookupForm } from '@/api/charts/chartLookup';
import { Column } from '@/components/basics/Box';
import { Button } from '@/components/basics/Button';
import { Divider } from '@/components/basics/Divider';
import { SectionTitle } from '@/components/basics/SectionTitle';
import { Text } from '@/components/basics/Text';
import { FramedTextField } from '@/components/fields/TextField';
import { Columns } from '@/components/screen/Columns';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import type { ScreenProps } from '@/lib/navigation/routes';

import type { ChartRoutes } from '../routes';
import { AuditorsOnly } from './AuditorsOnly';
import { DateField } from './DateField';

const EMPTY: LookupForm = { patientName: '', slug: '', dob: '', fromDate: '', toDate: '', eventName: '' };

/** Describes the patient whose charts an auditor looks for. */
export function ChartLookupScreen({ navigation }: ScreenProps<ChartRoutes, 'ChartLookup'>) {
  const [form, setForm] = useState(EMPTY);
  const query = lookupQuery(form);
  const set = (field: keyof LookupForm) => (value: string) => setForm((old) => ({ ...old, [field]: value }));
  const search = () => query && navigation.navigate('ChartLookupResults', { query });

  return (
    <AuditorsOnly>
      <Screen
        header={
          <ScreenHeader
            title="Chart Lookup"
            subtitle="Search SV3, SV4, and SV5 records"
            onBack={navigation.goBack}
          />
        }
        footer={<Button icon="search" label="Search" disabled={!query} onPress={search} />}
      >
        <Section title="Identify the patient" hint="Fill in at least one of the following" />
        <Field label="Patient Name">
          <FramedTextField
            accessibilityLabel="Patient Name"
            value={form.patientName}
            onChangeText={set('patientName')}
            placeholder="First or last name…"
            autoCapitalize="words"
            autoCorrect={false}
          />
        </Field>
        <Or />
        <Field label="Medical Record No.">
          <FramedTextField
            accessibilityLabel="Medical Record No."
            value={form.slug}
            onChangeText={set('slug')}
            placeholder="e.g. ab1234567890"
            autoCapitalize="none"
            autoCorrect={false}
          />
        </Field>
        <Or />
        <Field label="Date of Birth">
          <DateField
            label="Date of Birth"
            placeholder="Select date of birth"
            day={form.dob}
            onChange={set('dob')}
          />
        </Field>

        <Divider inset={0} />
        <Section title="Narrow it down" hint="(optional)" />
        <Field label="Date Range">
          <Columns width="text" least={150} most={2}>
            <DateField
              isHalf
              label="From date"
              placeholder="From date"
              day={form.fromDate}
              onChange={set('fromDate')}
            />
            <DateField
              isHalf
              label="To date"
              placeholder="To date"
              day={form.toDate}
              onChange={set('toDate')}
            />
          </Columns>
        </Field>
        <Field label="Event Name">
          <FramedTextField
            accessibilityLabel="Event Name"
            value={form.eventName}
            onChangeText={set('eventName')}
            placeholder="Event name…"
            autoCapitalize="words"
            returnKeyType="search"
            onSubmitEditing={search}
          />
        </Field>
      </Screen>
    </AuditorsOnly>
  );
}

const Section = ({ title, hint }: { title: string; hint: string }) => (
  <Column gap="xs">
    <SectionTitle title={title} />
    <Text size="note" color="textSecondary">
      {hint}
    </Text>
  </Column>
);

const Field = ({ label, children }: { label: string; children: ReactNode }) => (
  <Column gap="sm">
    <Text size="caption" weight="semiBold" color="textSecondary" capitals>
      {label}
    </Text>
    {children}
  </Column>
);

const Or = () => (
  <Text size="note" color="textQuiet" align="center">
    — or —
  </Text>
);
