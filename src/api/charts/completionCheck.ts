import { invokeEdgeFunction } from '@/services/supabaseData';

import type { ChartRecord } from './reads';
import type { AdvisoryItem } from './rules/completion';

export interface CompletionAdvice {
  items: AdvisoryItem[];
  /** Complaints for which a minor's guardian has to consent. */
  guardianComplaintCategories: string[];
}

/** Lets the assistant check a chart before it is completed. Fails without a readable answer. */
export async function fetchCompletionAdvice(
  record: Pick<ChartRecord, 'chart' | 'vitals' | 'treatments'>,
): Promise<CompletionAdvice> {
  const { data, error } = await invokeEdgeFunction('chart-ai-assist', {
    body: { action: 'check_completion', payload: { chartSnapshot: snapshotOf(record) } },
  });
  if (error) throw error;
  return readAdvice(typeof data === 'string' ? JSON.parse(data) : data);
}

function snapshotOf({ chart, vitals, treatments }: Pick<ChartRecord, 'chart' | 'vitals' | 'treatments'>) {
  return {
    chiefComplaint: chart.chiefComplaint,
    callType: chart.incidentType,
    triageLevel: chart.triageLevel,
    patientAge: chart.patientAge,
    patientSex: chart.patientSex,
    isAlert: chart.isAlert,
    decisionalCapacity: chart.decisionalCapacityBool,
    allergies: chart.allergies,
    alcoholInvolved: chart.alcoholInvolved,
    drugsOnBoard: chart.drugsOnBoard,
    minor: chart.minor,
    isFastTrack: chart.isFastTrack,
    fieldReport: chart.fieldReport,
    intakeNotes: chart.intakeNotes,
    treatmentNotes: chart.treatmentNotes,
    vitals: vitals.map((vital) => ({
      recordedAt: vital.recordedAt,
      systolicBp: vital.systolicBp ?? undefined,
      diastolicBp: vital.diastolicBp ?? undefined,
      heartRate: vital.heartRate ?? undefined,
      spo2: vital.spo2 ?? undefined,
      respRate: vital.respRate ?? undefined,
      temperature: vital.temperature ?? undefined,
      bloodGlucose: vital.bloodGlucose ?? undefined,
    })),
    treatments: treatments.map((treatment) => ({
      performedAt: treatment.performedAt,
      treatmentType: treatment.treatmentType,
      medName: treatment.medName ?? undefined,
      medDose: treatment.medDose ?? undefined,
      medRoute: treatment.medRoute ?? undefined,
    })),
  };
}

function readAdvice(answer: unknown): CompletionAdvice {
  if (typeof answer !== 'object' || !answer) throw new Error("The completion check's answer can't be read");
  const { blockers, warnings, guardianComplaintCategories } = answer as Record<string, unknown>;
  return {
    items: [...listOf(blockers), ...listOf(warnings)].filter(isItem),
    guardianComplaintCategories: listOf(guardianComplaintCategories).filter(
      (category) => typeof category === 'string',
    ),
  };
}

const listOf = (value: unknown): unknown[] => (Array.isArray(value) ? value : []);

function isItem(item: unknown): item is AdvisoryItem {
  const { field, message } = (item ?? {}) as Partial<AdvisoryItem>;
  return typeof field === 'string' && typeof message === 'string';
}
