import { fetchChartInfoForThreads } from '@/api/chat/chartThreads';
import type { ChartThreadInfo, ChatThread } from '@/api/chat/types';
import { messageOf } from '@/lib/text/errorText';

/** Adds the patient to each care team's conversation. Those about discharged patients and deleted charts are left out. */
export async function withPatients(threads: ChatThread[], known: ChatThread[]): Promise<ChatThread[]> {
  const chartIds = threads.flatMap(({ chartId }) => chartId ?? []);
  if (chartIds.length === 0) return threads;
  try {
    const patients = await fetchChartInfoForThreads(chartIds);
    return threads.flatMap((thread) => {
      if (!thread.chartId) return thread;
      const patient = patients.get(thread.chartId);
      return patient && !patient.discharged && !patient.isDeleted ? { ...thread, ...describe(patient) } : [];
    });
  } catch (error) {
    // A team must find its chat, even if nothing new is known of the patient.
    console.warn('[ChatContext] Failed to look up the charts:', messageOf(error));
    const before = new Map(known.map((thread) => [thread.id, thread]));
    return threads.map((thread) => ({ ...before.get(thread.id), ...thread }));
  }
}

function describe(patient: ChartThreadInfo): Partial<ChatThread> {
  return {
    chartId: patient.hostedId,
    chartPatientInitials: patient.patientInitials,
    chartPatientAge: patient.patientAge ?? undefined,
    chartPatientSex: patient.patientSex,
    chartChiefComplaint: patient.chiefComplaint,
    chartEventName: patient.eventName ?? undefined,
    chartDischarged: false,
  };
}
