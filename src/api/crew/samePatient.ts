import type { Database } from '@sentrova/api';

import { formatDobUS } from '../charts/rules/birthDates';

type ChartRow = Database['public']['Tables']['charts']['Row'];

/**
 * What a crew knows of its patient. The columns of one fact are only taken over together: half of them would describe
 * somebody else.
 */
const FACTS = {
  Name: ['patient_first_name', 'patient_last_name'],
  Age: ['patient_age', 'patient_dob'],
  Gender: ['patient_sex'],
  'Chief complaint': ['chief_complaint'],
  'Patient type': ['incident_type', 'patient_category'],
  'Alert & oriented': ['is_alert'],
  'Decisional capacity': ['decisional_capacity_bool'],
  'General impression': ['general_impression'],
  'Treatment notes': ['treatment_notes'],
} as const satisfies Record<string, (keyof ChartRow)[]>;

type Column = (typeof FACTS)[keyof typeof FACTS][number];
export type PatientFacts = { [Name in Column]?: ChartRow[Name] };

interface SecondAccount {
  /** What the chart doesn't tell yet. */
  added: PatientFacts;
  /** "Age: 36, born 05/02/1990", where the chart tells something else. */
  otherwise: string[];
}

/**
 * Compares two people's descriptions of one patient. What the chart says stays, and nothing of the second description gets
 * lost. Nothing is added to a closed chart.
 */
export function compareAccounts(chart: PatientFacts, second: PatientFacts, isClosed = false): SecondAccount {
  const added: PatientFacts = {};
  const otherwise: string[] = [];
  for (const [label, columns] of Object.entries(FACTS)) {
    const agrees = (column: Column) => isSame(chart[column], second[column]);
    const told = columns.filter((column) => isKnown(second[column]));
    if (told.every(agrees)) continue;
    if (!isClosed && columns.every((column) => agrees(column) || !isKnown(chart[column]))) {
      Object.assign(added, Object.fromEntries(told.map((column) => [column, second[column]])));
    } else {
      const words = new Set(told.map((column) => inWords(second[column])));
      otherwise.push(`${label}: ${[...words].join(label === 'Name' ? ' ' : ', ')}`);
    }
  }
  return { added, otherwise };
}

type Fact = PatientFacts[Column];

const isKnown = (fact: Fact) => !/^(unknown)?$/i.test(String(fact ?? '').trim());

const isSame = (one: Fact, other: Fact) => plain(one) === plain(other);
const plain = (fact: Fact) =>
  String(fact ?? '')
    .trim()
    .toLowerCase();

function inWords(fact: Fact): string {
  if (typeof fact === 'boolean') return fact ? 'Yes' : 'No';
  return /^\d{4}-\d\d-\d\d$/.test(fact ?? '')
    ? `born ${formatDobUS(fact)}`
    : (fact ?? '').trim().replace(/\.$/, '');
}
