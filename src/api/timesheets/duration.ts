import { pad2 } from '@/lib/time/time24';

/** As people say it: 2h 5m, 4m 30s, 45s. */
export function formatDuration(seconds: number): string {
  if (!(seconds > 0)) return '—';
  const hours = Math.floor(seconds / 3600);
  const minutes = Math.floor((seconds % 3600) / 60);
  if (hours > 0) return minutes > 0 ? `${hours}h ${minutes}m` : `${hours}h`;
  const rest = Math.floor(seconds % 60);
  if (minutes > 0) return rest > 0 ? `${minutes}m ${rest}s` : `${minutes}m`;
  return `${rest}s`;
}

export function secondsOf(entries: readonly { durationSeconds: number }[]): number {
  return entries.reduce((sum, { durationSeconds }) => sum + durationSeconds, 0);
}

/** As a running clock shows it: 5:09, 1:05:09. */
export function formatTimer(seconds: number): string {
  const hours = Math.floor(seconds / 3600);
  const minutes = Math.floor((seconds % 3600) / 60);
  const rest = pad2(Math.floor(seconds % 60));
  return hours > 0 ? `${hours}:${pad2(minutes)}:${rest}` : `${minutes}:${rest}`;
}

/** Hours and minutes in the forms that older rows hold. */
const WRITTEN_DURATIONS = [
  /(?<hours>\d+)h\s*(?<minutes>\d+)m/,
  /^(?<hours>\d+)h$/,
  /^(?<minutes>\d+)m$/,
  /^(?<hours>\d+):(?<minutes>\d+)$/,
];

export function parseDurationString(text: string | null | undefined): number {
  for (const form of WRITTEN_DURATIONS) {
    const { hours = 0, minutes = 0 } = form.exec(text ?? '')?.groups ?? {};
    const seconds = Number(hours) * 3600 + Number(minutes) * 60;
    if (seconds > 0) return seconds;
  }
  return 0;
}
