import { answerPerson } from '../server/functions/answerPerson';
import { askProject, ProjectRefusal } from '../server/functions/askProject';
import { FunctionFailure, textIn, type FunctionCall } from '../server/functions/call';
import { isRecord } from '../server/json';
import { writeLetter } from '../server/outside/letters';
import { bearerOf } from '../server/requests';
import { activeUser } from './people/caller';

/** Who gets the reports if no setting says so. */
const MAKERS = 'app-reports@sentrova.test';
const PICTURE_DAYS = 30;
const LONGEST = 100_000;
/** The level from which people can request features. */
const FEATURE_LEVEL = 3;

const KINDS = new Map([
  ['bug', 'Bug report'],
  ['feature', 'Feature request'],
  ['feedback', 'Feedback'],
]);

/** The parts of a report, in the order of the mail. */
const LABELS = {
  whatHappened: 'What happened',
  whatExpected: 'What was expected',
  reproSteps: 'Steps to reproduce',
  problemStatement: 'Problem',
  idealSolution: 'Ideal solution',
  impact: 'Who is affected',
  feedbackText: 'Feedback',
};

/** Mails a report about the app to its makers. A report that is sent again is mailed only once. */
export default async function submitReport(call: FunctionCall) {
  await activeUser(call);
  const { body } = call;
  const kind = KINDS.get(textIn(body, 'type'));
  if (!kind) throw new FunctionFailure(400, 'type must be bug, feature or feedback');
  const fields = isRecord(body.fields) ? body.fields : {};
  const link =
    typeof fields.screenshotUrl === 'string' ? await signPicture(call, fields.screenshotUrl) : undefined;

  return answerPerson(call, async (sql, person) => {
    const meta = isRecord(body.meta) ? body.meta : {};
    const told = Object.entries(LABELS).flatMap(([name, label]) => {
      const text = toText(fields[name]);
      return text ? [`${label}: ${text}`] : [];
    });
    if (told.length === 0) throw new FunctionFailure(400, 'The report is empty');
    const area = toText(body.area);
    if (told.join().length + area.length > LONGEST) throw new FunctionFailure(413, 'The report is too long');

    const { rows } = await sql.query<{ name: string; role: string | null; level: number; email: string }>(
      'select full_name as name, primary_role as role, user_level as level, email from users where id = $1',
      [person.id],
    );
    const { name, role, level, email } = rows[0]!;
    if (body.type === 'feature' && level < FEATURE_LEVEL) {
      throw new FunctionFailure(403, "You don't have permission to request features");
    }
    await writeLetter(sql, {
      to: process.env.REPORTS_TO || MAKERS,
      subject: [`${kind} from ${name}`, area].filter(Boolean).join(': ').replace(/\s+/g, ' '),
      text: [
        ...told,
        `From: ${[name, role, `level ${level}`, email].filter(Boolean).join(', ')}`,
        `App: ${toText(meta.platform)} ${toText(meta.appVersion)}, ${toText(meta.submittedAt)}`,
      ].join('\n\n'),
      link,
    });
    return {};
  });
}

function toText(value: unknown): string {
  if (Array.isArray(value)) {
    const lines = value.filter((line) => typeof line === 'string' && line.trim() !== '');
    return lines.map((line, index) => `\n${index + 1}. ${String(line)}`).join('');
  }
  return typeof value === 'string' ? value.trim() : '';
}

/**
 * A link to the private screenshot, which works for some days. Storage makes it only for the person who has sent the
 * screenshot.
 */
async function signPicture({ backend, request }: FunctionCall, address: string): Promise<string> {
  const name = /\/object\/public\/reports\/(screenshots\/[\w.-]+)$/.exec(address)?.[1];
  if (!name) throw new FunctionFailure(400, 'screenshotUrl must lead to the bucket "reports"');
  const { signedURL } = await askProject<{ signedURL: string }>(
    backend,
    'POST',
    `storage/v1/object/sign/reports/${name}`,
    { body: { expiresIn: PICTURE_DAYS * 24 * 60 * 60 }, token: bearerOf(request) ?? '' },
  ).catch((error: unknown) => {
    if (!(error instanceof ProjectRefusal)) throw error;
    throw new FunctionFailure(400, 'The picture in this report is missing');
  });
  return `${backend.project}/storage/v1${signedURL}`;
}
