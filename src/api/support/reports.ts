import { nativeApplicationVersion } from 'expo-application';
import Constants from 'expo-constants';

import { platformName } from '@/services/device/platformName';
import type { DraftPicture } from '@/services/pictures/draftPictures';
import { preparePicture } from '@/services/pictures/preparePicture';
import { uploadFile } from '@/services/pictures/uploadFile';
import { getDataClient, invokeEdgeFunction } from '@/services/supabaseData';

export type ReportType = 'bug' | 'feature' | 'feedback';

/** What somebody has entered for all types of reports: if they switch to another type and back, it is still there. */
export interface ReportForm {
  reportType: ReportType | null;
  area: string;
  whatHappened: string;
  whatExpected: string;
  reproSteps: string[];
  screenshot: DraftPicture | null;
  problemStatement: string;
  idealSolution: string;
  impact: string;
  feedbackText: string;
}

export const INITIAL_FORM: ReportForm = {
  reportType: null,
  area: '',
  whatHappened: '',
  whatExpected: '',
  reproSteps: [''],
  screenshot: null,
  problemStatement: '',
  idealSolution: '',
  impact: '',
  feedbackText: '',
};

export interface Reporter {
  levelNumber: number;
  reporterName: string;
  reporterRole: string;
}

export interface ReportPayload {
  type: ReportType;
  area?: string;
  fields: {
    whatHappened?: string;
    whatExpected?: string;
    reproSteps: string[];
    screenshotUrl: string | null;
    problemStatement?: string;
    idealSolution?: string;
    impact?: string;
    feedbackText?: string;
  };
  meta: {
    platform: string;
    appVersion: string;
    reporterName: string;
    reporterRole: string;
    userLevel: number;
    submittedAt: string;
  };
}

const BUCKET = 'reports';

/** The fields of the chosen type. What was entered for another type isn't sent. */
export function reportFieldsOf(form: ReportForm): Partial<ReportForm> {
  const { area, whatHappened, whatExpected, screenshot, problemStatement, idealSolution, impact } = form;
  switch (form.reportType) {
    case 'bug':
      return { area, whatHappened, whatExpected, reproSteps: filledSteps(form), screenshot };
    case 'feature':
      return { area, problemStatement, idealSolution, impact };
    case 'feedback':
      return { feedbackText: form.feedbackText };
    case null:
      return {};
  }
}

export const filledSteps = ({ reproSteps }: Pick<ReportForm, 'reproSteps'>): string[] =>
  reproSteps.filter((step) => step.trim() !== '');

export function toPayload(
  form: ReportForm & { reportType: ReportType },
  screenshotUrl: string | null,
  reporter: Reporter,
): ReportPayload {
  const { area, reproSteps = [], screenshot: _, ...texts } = reportFieldsOf(form);
  const filled = Object.fromEntries(Object.entries(texts).filter(([, text]) => text !== ''));
  return {
    type: form.reportType,
    ...(area && { area }),
    fields: { ...filled, reproSteps, screenshotUrl },
    meta: {
      platform: platformName,
      appVersion: nativeApplicationVersion ?? Constants.expoConfig?.version ?? 'unknown',
      reporterName: reporter.reporterName,
      reporterRole: reporter.reporterRole,
      userLevel: reporter.levelNumber,
      submittedAt: new Date().toISOString(),
    },
  };
}

const TYPES = new Map([
  ['image/png', 'png'],
  ['image/webp', 'webp'],
]);

/** Returns the picture's address, which the server signs for the people who read the report. */
export async function uploadScreenshot(screenshot: DraftPicture): Promise<string> {
  const { uri, mimeType } = await preparePicture(screenshot);
  // A picture that is sent again is stored under the same name.
  const path = `screenshots/${screenshot.id}.${TYPES.get(mimeType) ?? 'jpg'}`;
  await uploadFile({ bucket: BUCKET, path, uri, mimeType });
  return getDataClient().storage.from(BUCKET).getPublicUrl(path).data.publicUrl;
}

/** The key under which an unfinished report waits on the phone. */
export const REPORT_DRAFT = 'report';

export function generateUploadId(): string {
  const letters = Array.from({ length: 7 }, () => Math.floor(Math.random() * 36).toString(36));
  return `${Date.now()}-${letters.join('')}`;
}

/** A report that is sent again with the same key is still one report. */
export async function submitReport(payload: ReportPayload, key: string): Promise<void> {
  const { error } = await invokeEdgeFunction('submit-report', {
    body: { ...payload, idempotency_key: key },
  });
  if (error) throw error;
}
