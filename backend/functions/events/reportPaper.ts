import { writePaper } from '../../papers/paper';

export interface DueReport {
  schedule_id: string;
  event_name: string | null;
  label: string | null;
  time_zone: string | null;
  recipients: string[];
  period_start_at: Date;
  period_end_at: Date;
  /** Patients seen in the report's period. */
  seen: number;
  taken_to_hospital: number;
  /** Patients still in care at the end of the period. */
  in_care: number;
  /** Patients seen since the event began. */
  seen_so_far: number;
  taken_so_far: number;
  /** The number of deaths, as somebody has confirmed it. Reports that needn't be confirmed don't have it. */
  deceased?: number;
}

/** The mail that reports on an event's patients. It leaves the firm, so it holds only numbers. */
export async function writeReport(report: DueReport) {
  const event = report.event_name?.trim() || 'Event';
  const period = [report.period_start_at, report.period_end_at]
    .map((time) => formatTime(time, report.time_zone))
    .join(' – ');
  const figures = [
    ['Patients seen', report.seen, report.seen_so_far],
    ['Taken to a hospital', report.taken_to_hospital, report.taken_so_far],
  ] as const;
  // Deaths that were charted too late for one report are counted in the next.
  const deceased = `${report.deceased} (may include earlier deaths not yet reported)`;
  const paper = await writePaper({
    title: `Progress report: ${event}`,
    subtitle: [report.label, period].filter(Boolean).join(' · '),
    blocks: [
      {
        columns: [
          { title: 'Patients', share: 2 },
          { title: 'This period', share: 1 },
          { title: 'Since the event began', share: 1 },
        ],
        rows: figures.map(([name, now, soFar]) => [name, String(now), String(soFar)]),
      },
      {
        facts: [
          ['In care when the period ended', String(report.in_care)],
          ...(report.deceased === undefined ? [] : ([['Deceased', deceased]] as const)),
        ],
      },
    ],
    footer: event,
  });
  return {
    subject: `Progress report: ${event}`,
    text: [
      period,
      ...figures.map(([name, now, soFar]) => `${name}: ${now} (${soFar} since the event began)`),
      `In care: ${report.in_care}`,
      ...(report.deceased === undefined ? [] : [`Deceased: ${deceased}`]),
    ].join('\n'),
    files: [
      {
        name: 'progress-report.pdf',
        type: 'application/pdf',
        content: Buffer.from(paper).toString('base64'),
      },
    ],
  };
}

const formatTime = (time: Date, zone: string | null) =>
  new Intl.DateTimeFormat('en-US', {
    month: 'short',
    day: 'numeric',
    hour: '2-digit',
    minute: '2-digit',
    hourCycle: 'h23',
    timeZoneName: 'short',
    timeZone: zone ?? 'America/New_York',
  }).format(time);
