import { changed, type Read } from '@/services/data/reads';
import { getDataClient } from '@/services/supabaseData';

/** The rules for hours that are handed in afterwards. */
export interface MissedTimesheetConfig {
  passesPerWeek: number;
  windowDays: number;
  minExplanationLength: number;
  minDurationMinutes: number;
  maxDurationHours: number;
}

const DEFAULTS: MissedTimesheetConfig = {
  passesPerWeek: 2,
  windowDays: 14,
  minExplanationLength: 100,
  minDurationMinutes: 1,
  maxDurationHours: 12,
};

/** How often this week the user may still hand in forgotten hours. */
export interface MissedTimesheetPasses {
  used: number;
  limit: number;
  remaining: number;
  weekStart: Date;
  weekEnd: Date;
  refreshAt: Date;
}

export interface MissedTimesheet {
  /** The category's label. */
  category: string;
  timeStart: Date;
  timeEnd: Date;
  explanation: string;
}

export const missedTimesheetRules = (): Read<MissedTimesheetConfig> => ({
  name: ['timesheets', 'missed', 'rules'],
  load: getMissedTimesheetConfig,
});

export const missedTimesheetPasses = (): Read<MissedTimesheetPasses> => ({
  name: ['timesheets', 'missed', 'passes'],
  load: getMissedTimesheetPasses,
});

/** Where the firm has set no rules, or they can't be read, the defaults hold. */
export async function getMissedTimesheetConfig(): Promise<MissedTimesheetConfig> {
  const { data } = await getDataClient()
    .from('app_settings')
    .select('value')
    .eq('key', 'scheduling.missed_timesheet')
    .maybeSingle();
  const rules = (data?.value ?? {}) as Record<string, unknown>;
  const ruleOr = (rule: unknown, fallback: number) => {
    const number = Number(rule);
    return Number.isFinite(number) && number > 0 ? number : fallback;
  };
  return {
    passesPerWeek: ruleOr(rules.passes_per_week, DEFAULTS.passesPerWeek),
    windowDays: ruleOr(rules.window_days, DEFAULTS.windowDays),
    minExplanationLength: ruleOr(rules.min_explanation_length, DEFAULTS.minExplanationLength),
    minDurationMinutes: ruleOr(rules.min_duration_minutes, DEFAULTS.minDurationMinutes),
    maxDurationHours: ruleOr(rules.max_duration_hours, DEFAULTS.maxDurationHours),
  };
}

export async function getMissedTimesheetPasses(): Promise<MissedTimesheetPasses> {
  const { data } = await getDataClient().rpc('get_missed_timesheet_passes').throwOnError();
  const answer = (data ?? {}) as Record<string, unknown>;
  const used = typeof answer.used === 'number' ? answer.used : 0;
  const limit = typeof answer.limit === 'number' ? answer.limit : DEFAULTS.passesPerWeek;
  return {
    used,
    limit,
    remaining: Math.max(0, limit - used),
    weekStart: dateOf(answer.week_start),
    weekEnd: dateOf(answer.week_end),
    refreshAt: dateOf(answer.refresh_at),
  };
}

function dateOf(value: unknown): Date {
  return typeof value === 'string' ? new Date(value) : new Date();
}

export async function submitMissedTimesheet({
  category,
  timeStart,
  timeEnd,
  explanation,
}: MissedTimesheet): Promise<unknown> {
  const { data } = await getDataClient()
    .rpc('submit_missed_timesheet', {
      p_category: category,
      p_time_start: timeStart.toISOString(),
      p_time_end: timeEnd.toISOString(),
      p_explanation: explanation,
    })
    .throwOnError();
  changed('timesheets');
  return data;
}
