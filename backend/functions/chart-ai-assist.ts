import { FunctionFailure, textIn, type FunctionCall } from '../server/functions/call';
import { isRecord } from '../server/json';
import type { Recording } from '../server/outside/outside';
import { bingoIdea } from './bingo/ideas';
import { activeColleague } from './people/caller';

type Fields = Record<string, unknown>;

interface Advice {
  field: string;
  message: string;
}

/** Helps with charts and bingo. Fixed rules check whether a chart is complete, and a dictated note is what was said. */
export default async function assist(call: FunctionCall) {
  await activeColleague(call);
  const payload = isRecord(call.body.payload) ? call.body.payload : {};
  switch (textIn(call.body, 'action')) {
    case 'check_completion':
      if (!isRecord(payload.chartSnapshot)) throw new FunctionFailure(400, 'chartSnapshot is required');
      return { blockers: [], warnings: adviceOn(payload.chartSnapshot), guardianComplaintCategories: [] };
    case 'transcribe_and_clean':
      return { transcript: await call.backend.outside.transcribe(recordingIn(payload)) };
    case 'generate_bingo_item':
      return { item: bingoIdea(payload.existingItems) };
    default:
      throw new FunctionFailure(400, 'Unknown action');
  }
}

function recordingIn({ audioBase64, mimeType }: Fields): Recording {
  const content = Buffer.from(typeof audioBase64 === 'string' ? audioBase64 : '', 'base64');
  if (content.length === 0) throw new FunctionFailure(400, 'audioBase64 holds no recording');
  return { content, type: typeof mimeType === 'string' ? mimeType : 'audio/mp4' };
}

function adviceOn(chart: Fields): Advice[] {
  const vitals = recordsIn(chart.vitals);
  const medications = recordsIn(chart.treatments).filter(
    ({ treatmentType }) => treatmentType === 'medication',
  );
  const isFull = chart.isFastTrack !== true;
  const rules: [field: string, isRaised: boolean, message: string][] = [
    ['chief_complaint', !chart.chiefComplaint, 'No chief complaint documented'],
    ['patient_age', typeof chart.patientAge !== 'number', 'Patient age not documented'],
    ['allergies', isFull && !chart.allergies, 'Allergies not documented'],
    ['triage', isFull && !chart.triageLevel, 'No triage level set'],
    [
      'medication_dose',
      medications.some(({ medName, medDose }) => !medName || !medDose),
      'A medication has no name or no dose',
    ],
    [
      'vitals_after_medication',
      medications.some((medication) => vitals.length > 0 && !vitals.some((set) => isLater(set, medication))),
      'No vitals documented after a medication was given',
    ],
  ];
  return rules.flatMap(([field, isRaised, message]) => (isRaised ? { field, message } : []));
}

function isLater(set: Fields, medication: Fields): boolean {
  return Date.parse(String(set.recordedAt)) >= Date.parse(String(medication.performedAt));
}

function recordsIn(value: unknown): Fields[] {
  return Array.isArray(value) ? value.filter(isRecord) : [];
}
