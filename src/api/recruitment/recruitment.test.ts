/** @jest-environment ./src/testing/withBackend.ts */
import { getDataClient } from '@/services/supabaseData';
import { backend, signIn } from '@/testing/backend';
import { inHours } from '@/testing/inHours';

import { describeActivity } from './activity';
import { campaignAnalytics, campaignCandidates, createCampaign } from './campaigns';
import {
  addCandidateNote,
  candidateFile,
  fetchCandidates,
  onboardCandidate,
  rejectCandidate,
  updateCandidateStatus,
} from './candidates';
import {
  cancelAvailabilityRequest,
  cancelInterview,
  completeInterview,
  createInterviewSlot,
  markNoShow,
  requestInterview,
  scheduleInterviewDirect,
  upcomingInterviews,
} from './interviews';
import { duplicateGroups, pipelineStats } from './pipeline';

const RUBEN = 'ruben@sentrova.test';
const MARCUS = 'marcus@sentrova.test';
/**
 * Numbers the applicants, so that each gets a mail address of their own unless a test sets one.
 * Neither counter is reset between tests, which keeps the rows of one test from meeting those of
 * another.
 */
let people = 0;
/** How many hours ahead the last free time lies. The demo firm's own free times are earlier. */
let hours = 24 * 5;

// Some tests go on as another user, so each one signs in afresh.
beforeEach(() => signIn(RUBEN));

/**
 * Adds an applicant with the service key, past the row rules that bind a signed-in user. `more` is
 * spread last and so replaces the defaults: a test can pass another address, an empty one or null.
 */
async function apply(more: object = {}): Promise<string> {
  const email = `person${++people}@apply.test`;
  const { data } = await backend
    .serviceClient()
    .from('candidates')
    .insert({ first_name: 'Lea', last_name: `Test ${people}`, email, home_state: 'CA', ...more })
    .select()
    .single()
    .throwOnError();
  return data.id;
}

/** Free times, each in an hour of its own. */
async function slots(count: number): Promise<string[]> {
  // Each callback runs up to its first await before the next one starts, so `hours` is raised and
  // read without a mix-up: the first two times ever made are 121 to 121.5 and 122 to 122.5. The
  // slots belong to whoever is signed in, and their ids come back in order of time.
  const made = Array.from({ length: count }, async () => {
    const times = { startTime: inHours(++hours), endTime: inHours(hours + 0.5) };
    return (await createInterviewSlot(times, crypto.randomUUID())).id;
  });
  return Promise.all(made);
}

/** Moves an interview into the past. */
async function passTime(slot: string) {
  const times = { start_time: inHours(-3), end_time: inHours(-2) };
  await backend.serviceClient().from('interview_slots').update(times).eq('id', slot).throwOnError();
}

const fileOf = async (id: string) => (await candidateFile(id).load())!;
/**
 * Loads the file anew on each call. The newest entry comes first, so `[0]` is what happened last.
 */
const storyOf = async (id: string) => (await fileOf(id)).activity.map(describeActivity);
/**
 * Finds an interview only while its status is still scheduled. A test that needs the id after an
 * outcome or a cancellation has to read it beforehand.
 */
const scheduled = async (id: string) =>
  (await fileOf(id)).interviews.find(({ status }) => status === 'scheduled');

/**
 * Reads the mails that the local backend has kept, the oldest first. Addresses are compared
 * exactly: applicants whose addresses differ in capitals have separate lists here, while those
 * with an identical address share one.
 */
async function mailsTo(id: string) {
  const { email } = (await fileOf(id)).candidate;
  const sent = await fetch(`${backend.url}/local/mail`, { headers: { apikey: backend.serviceKey } });
  return ((await sent.json()) as { to: string; subject: string; link?: string; text: string }[]).filter(
    ({ to }) => to === email,
  );
}

/**
 * Sends the form the way a browser would, without any session: the link alone says whose offer it
 * is.
 */
async function choose(link: string, slot: string): Promise<string> {
  const headers = { 'content-type': 'application/x-www-form-urlencoded' };
  return contentOf(await fetch(link, { method: 'POST', headers, body: `slot=${slot}` }));
}
const pageOf = async (link: string) => contentOf(await fetch(link));

async function contentOf(answer: Response): Promise<string> {
  const page = await answer.text();
  // Every page read through here also has to stay below 30,000 characters.
  expect(page.length).toBeLessThan(30_000);
  // The `s` flag lets the dot cross line breaks. A page without a main part makes the test fail
  // here.
  return /<main>.*<\/main>/s.exec(page)![0];
}

test('an offer is sent once, and gives whoever is quicker the time', async () => {
  const [lea, other] = [await apply(), await apply()];
  const [first, second] = (await slots(2)) as [string, string];
  await requestInterview(lea, [first, second], 'one offer');
  // The same key again stands for a second try after a lost answer, so no second mail may go out.
  await requestInterview(lea, [first, second], 'one offer');
  const mails = await mailsTo(lea);
  expect(mails).toHaveLength(1);
  const link = mails[0]!.link!;
  expect((await fileOf(lea)).request).toMatchObject({ slotCount: 2 });

  await scheduleInterviewDirect(other, first);
  // Booking the same time for the same candidate again is no error either. The single mail
  // expected below shows that the repeat sent nothing, and its Pacific time follows from the home
  // state CA.
  await scheduleInterviewDirect(other, first);
  expect(await mailsTo(other)).toMatchObject([{ text: expect.stringMatching(/Pacific .* Time/) }]);
  const page = await pageOf(link);
  expect(page).toContain(second);
  // The offer was made with two times, but the page leaves out the one that has been booked since.
  expect(page).not.toContain(first);
  expect(await choose(link, first)).toContain('no longer free');
  expect(await choose(link, second)).toContain('Your interview is booked');
  // Choosing the booked time again, as after a double tap, is not treated as an attempt to change
  // it. Only the choice of a different time is told that the booking stays as it is.
  expect(await choose(link, second)).not.toContain('hasn’t changed');
  expect(await choose(link, first)).toContain('hasn’t changed');
  // The offer and the confirmation; none of the further choices added a mail.
  expect(await mailsTo(lea)).toHaveLength(2);
  expect((await fileOf(lea)).candidate.status).toBe('Interview Scheduled');
  await expect(scheduleInterviewDirect(lea, first)).rejects.toThrow('already has an interview');
  expect(await storyOf(lea)).toEqual([
    'Status: New Candidate → Interview Scheduled',
    'Interview booked',
    'Email sent',
    'Application received',
  ]);

  // A cancelled interview gives the candidate their earlier status back, and frees the time.
  const { id } = (await scheduled(lea))!;
  await cancelInterview(id);
  // The second cancellation passes quietly: the third mail below is the only one about it.
  await cancelInterview(id);
  expect((await fileOf(lea)).candidate.status).toBe('New Candidate');
  expect(await mailsTo(lea)).toHaveLength(3);
  expect(await pageOf(link)).toContain('was cancelled');
  // Another applicant can take the time at once. This line would throw if the cancellation had
  // left the slot occupied.
  await scheduleInterviewDirect(await apply(), second);
});

test('links close when they are withdrawn, replaced or expired, or their reader is rejected or hired', async () => {
  const lea = await apply();
  const max = await apply({ email: 'max@apply.test' });
  // The same address in other capitals counts as the same person when links are closed, yet
  // `mailsTo` keeps the two apart, so each link can be read from its own list.
  const sameMax = await apply({ email: 'Max@apply.test' });
  const [slot] = (await slots(1)) as [string];
  // A fresh key for each call makes it a new offer instead of a repeat of the last one. The link
  // comes from the latest mail.
  const offer = async (to = lea) => {
    await requestInterview(to, [slot], crypto.randomUUID());
    return (await mailsTo(to)).at(-1)!.link!;
  };
  const hired = await offer(max);
  const hiredElsewhere = await offer(sameMax);
  await onboardCandidate({
    candidateId: max,
    firstName: 'Max',
    lastName: 'Test',
    email: 'max@staff.test',
    userLevel: 2,
    pCharting: true,
  });
  const withdrawn = await offer();
  const { id } = (await fileOf(lea)).request!;
  expect(await cancelAvailabilityRequest(id)).toBe(true);
  // Nothing closes this offer by hand. The next one, for the same candidate, replaces it.
  const replaced = await offer();
  const late = await offer();
  // Only the request that is still open is made to expire. Without the filter on `closed_as`, the
  // withdrawn and replaced ones would get a new end as well, and the test could no longer tell
  // whether their own reasons win.
  await backend
    .serviceClient()
    .from('interview_availability_requests')
    .update({ expires_at: new Date().toISOString() })
    .eq('candidate_id', lea)
    .is('closed_as', null)
    .throwOnError();
  const last = await offer();
  await updateCandidateStatus(lea, 'Rejected');

  for (const [link, words] of [
    [withdrawn, 'This link is closed'],
    [replaced, 'There is a newer link'],
    [late, 'This link has expired'],
    [last, 'This link is closed'],
    [hired, 'This link is closed'],
    [hiredElsewhere, 'This link is closed'],
    [`${backend.url}/book-interview?token=guess`, 'This link doesn’t work'],
  ] as const) {
    // The expected words stand on both sides so that a failure names the link it belongs to.
    expect([words, await pageOf(link)]).toEqual([words, expect.stringContaining(words)]);
    // Posting to a closed link must not book anything, even though the slot itself is free. The
    // empty list of interviews below proves it for the links of this applicant.
    await choose(link, slot);
  }
  expect((await fileOf(lea)).interviews).toEqual([]);
  await expect(offer()).rejects.toThrow('has been rejected');
  await expect(requestInterview(await apply({ email: null }), [slot], 'no address')).rejects.toThrow(
    'no email address',
  );
});

test('who is rejected has no interview ahead, and hears of it once', async () => {
  // The third has an empty address, where the test above uses null; both have to be refused when a
  // mail is due.
  const [quiet, told, unreachable] = [await apply(), await apply(), await apply({ email: '' })];
  const [first, second] = (await slots(2)) as [string, string];
  await scheduleInterviewDirect(quiet, first);
  await scheduleInterviewDirect(told, second);
  // False means that no rejection mail is sent. The candidate still hears that the interview ahead
  // is cancelled, since they would otherwise turn up for it.
  await rejectCandidate(quiet, false);
  await rejectCandidate(told, true);
  await rejectCandidate(told, true);
  expect((await mailsTo(quiet)).map(({ subject }) => subject)).toEqual([
    expect.stringContaining('Your interview with'),
    'Your interview was cancelled',
  ]);
  // The booking and one rejection. The second call with true sent nothing more.
  expect(await mailsTo(told)).toHaveLength(2);
  expect(await scheduled(told)).toBeUndefined();
  expect((await fileOf(told)).candidate).toMatchObject({
    status: 'Rejected',
    rejectionEmailSentAt: expect.any(String),
  });
  const hasty = await apply();
  // The slot can be booked again because the rejection above has freed it.
  await scheduleInterviewDirect(hasty, second);
  // The outcome is recorded although the interview's time is still ahead. The rejection then still
  // has to tell the candidate not to come, and to do so once, though it is called twice.
  await completeInterview((await scheduled(hasty))!.id, 'rejected', '');
  await rejectCandidate(hasty, false);
  await rejectCandidate(hasty, false);
  expect((await mailsTo(hasty)).map(({ subject }) => subject)).toEqual([
    expect.stringContaining('Your interview with'),
    'Your interview was cancelled',
  ]);
  await expect(rejectCandidate(unreachable, true)).rejects.toThrow('no email address');
  // The refusal comes before anything is stored: without an address the status doesn't move.
  expect((await fileOf(unreachable)).candidate.status).toBe('New Candidate');

  // After a second rejection without a mail, the file doesn't show when the first rejection was mailed.
  await updateCandidateStatus(told, 'Under Review');
  await updateCandidateStatus(told, 'Rejected');
  expect((await fileOf(told)).candidate.rejectionEmailSentAt).toBeNull();
});

test('who applied twice hears whether the other application still counts, and which interview is still on', async () => {
  const email = 'twice@apply.test';
  // The two addresses differ only in capitals: the server takes them for one person, and the tests
  // can still read their mails separately.
  const [first, second] = [await apply({ email }), await apply({ email: 'Twice@apply.test' })];
  const [early, late] = (await slots(2)) as [string, string];
  // Rejects with a mail and gives its text. The last mail is taken, because applications with the
  // same address also share their earlier mails.
  const rejection = async (id: string) => {
    await rejectCandidate(id, true);
    return (await mailsTo(id)).at(-1)!.text;
  };
  await scheduleInterviewDirect(second, late);
  const { text: booked } = (await mailsTo(second))[0]!;
  // Takes the wording of the time from the confirmation, up to the first full stop with a space,
  // so that the rejection can be held against exactly the same words.
  const time = /interview is on (.+?)\. /.exec(booked)![1]!;
  const text = await rejection(first);
  expect(text).toContain('this position');
  expect(text).toContain(`Your interview on ${time} for your other application is still on.`);
  expect(text).not.toContain('cancelled');
  expect(await scheduled(second)).toBeDefined();

  // An application that ended in a hire still counts as another application. Its interview is
  // cancelled next, so that the text speaks of the application alone.
  await updateCandidateStatus(second, 'Onboarded');
  await cancelInterview((await scheduled(second))!.id);
  const third = await apply({ email });
  expect(await rejection(third)).toMatch(/this position\. This doesn’t affect your other application\.$/);
  // An archived application doesn't count any more. With the first and third rejected, none is
  // left, and the mail speaks of no position in particular.
  await updateCandidateStatus(second, 'Archived');
  expect(await rejection(await apply({ email }))).toMatch(/at this time\. We wish you all the best\.$/);

  // One without an interview and one with: the word interview may appear only where there is
  // something to cancel.
  const [alone, expected] = [await apply(), await apply()];
  await scheduleInterviewDirect(expected, early);
  expect(await rejection(alone)).not.toMatch(/interview/);
  expect(await rejection(expected)).toMatch(/Your interview on .+ is cancelled\./);
});

test('a rejection says nothing of whether somebody came to their interview', async () => {
  const lea = await apply();
  const [slot] = (await slots(1)) as [string];
  await requestInterview(lea, [slot], 'before a rejection');
  const link = (await mailsTo(lea))[0]!.link!;
  await choose(link, slot);
  await passTime(slot);
  await rejectCandidate(lea, false);
  expect((await storyOf(lea))[0]).toBe('Status: Interview Scheduled → Rejected');
  // The offer and the confirmation. An interview whose time has passed isn't cancelled by the
  // rejection, so no mail says that it was.
  expect(await mailsTo(lea)).toHaveLength(2);
  expect(await pageOf(link)).toContain('This interview is over');
  // The interview is still scheduled after the rejection, so its outcome can be recorded later.
  // That must not lift the candidate out of Rejected.
  await markNoShow((await scheduled(lea))!.id);
  expect((await fileOf(lea)).candidate.status).toBe('Rejected');
});

test('an interview without a link says who calls whom', async () => {
  for (const [phone, words] of [
    ['212.555.0142', 'We’ll call you at (212) 555-0142.'],
    ['none', 'Please reply with the number at which we can call you.'],
  ] as const) {
    const lea = await apply({ phone });
    const [slot] = (await slots(1)) as [string];
    // The phone text also serves as the key, which differs between the two rounds.
    await requestInterview(lea, [slot], phone);
    // The page says only that a call will come. The number, or the request for one, is left to the
    // mail.
    expect(await choose((await mailsTo(lea))[0]!.link!, slot)).toContain('We’ll call you.');
    expect((await mailsTo(lea))[1]!.text).toContain(words);
  }
});

test('nobody offers a time over one of their own', async () => {
  // Far beyond the times that `slots` hands out, which begin 121 hours ahead, so only the offers
  // of this test can overlap. The values are computed once, because a repeat has to send the very
  // same times.
  const [from, until, end] = [inHours(1000), inHours(1001), inHours(1002)];
  const offer = (startTime: string, endTime: string, id: string = crypto.randomUUID()) =>
    createInterviewSlot({ startTime, endTime }, id);
  const id = crypto.randomUUID();
  await offer(from, until, id);
  // The same time is sent again, as after a lost answer.
  await offer(from, until, id);
  const message = 'You already have an interview slot at that time. Choose another time.';
  // 1000.5 to 1002 cuts into the slot from 1000 to 1001 and is refused.
  await expect(offer(inHours(1000.5), end)).rejects.toMatchObject({ message });
  // A slot may start at the moment the previous one ends.
  await offer(until, end);
  await signIn(MARCUS);
  // The rule holds for each recruiter separately: a colleague may offer the very same hour.
  await offer(from, until);
});

test('whose time it is hears what others do with it', async () => {
  // Five ways a slot can be used: booked by its owner, chosen through the link, booked by a
  // colleague, booked by a colleague and soon cancelled, and given an outcome by a colleague
  // before its time.
  const [own, chosen, given, brief, hasty] = [
    await apply(),
    await apply(),
    await apply(),
    await apply(),
    await apply(),
  ];
  const [first, second, third, fourth, fifth] = (await slots(5)) as [string, string, string, string, string];
  const service = backend.serviceClient();
  // Runs the function for late notices twice without waiting. The second run also shows that
  // nothing is told a second time.
  const minutesPass = async () => {
    for (let minute = 0; minute < 2; minute++) await service.functions.invoke('late-notices');
  };
  await scheduleInterviewDirect(own, first);
  await requestInterview(chosen, [second], 'one time');
  await choose((await mailsTo(chosen))[0]!.link!, second);
  await signIn(MARCUS);
  await scheduleInterviewDirect(given, third);
  await scheduleInterviewDirect(brief, fourth);
  await scheduleInterviewDirect(hasty, fifth);
  // Cancelled before the notices have run even once, so the owner hears neither of the booking nor
  // of its end.
  await cancelInterview((await scheduled(brief))!.id);
  expect(await scheduled(given)).toMatchObject({ interviewer: 'Ruben Castle' });
  await minutesPass();
  await cancelInterview((await scheduled(given))!.id);
  const { id } = (await scheduled(hasty))!;
  // Recording the outcome twice and then rejecting the candidate must still add up to one notice
  // of the cancellation.
  for (let tries = 0; tries < 2; tries++) await completeInterview(id, 'rejected', '');
  await rejectCandidate(hasty, false);
  await minutesPass();

  // A separate client for the owner of the slots, since the session of the app now belongs to the
  // colleague.
  const ruben = await backend.signedIn(RUBEN);
  const { data } = await ruben
    .from('app_notifications')
    .select('title, data')
    .order('created_at')
    .throwOnError();
  // Sorts the notices by applicant, by looking for the candidate's id anywhere in the notice's
  // data. Within each list they keep the order in which they were created.
  const told = [own, chosen, given, brief, hasty].map((id) =>
    data.filter((notice) => JSON.stringify(notice.data).includes(id)).map(({ title }) => title),
  );
  const [booked, cancelled] = ['You have a new interview', 'Your interview was cancelled'];
  expect(told).toEqual([[], [booked], [booked, cancelled], [], [booked, cancelled]]);
});

test('who has no interview ahead any more needs attention', async () => {
  const [undecided, absent] = [await apply(), await apply()];
  const [first, second] = (await slots(2)) as [string, string];
  // The figure covers the whole database, so only the difference is compared. It is taken after
  // both have applied, which leaves their interviews as the only thing that can change it.
  const { needsAttention } = await pipelineStats.load();
  const more = async () => (await pipelineStats.load()).needsAttention - needsAttention;
  await scheduleInterviewDirect(undecided, first);
  await scheduleInterviewDirect(absent, second);
  expect(await more()).toBe(0);
  await completeInterview((await scheduled(undecided))!.id, 'undecided', '');
  await markNoShow((await scheduled(absent))!.id);
  expect(await more()).toBe(2);
});

test('the free times of who recruits no more are on offer no longer', async () => {
  // The slots have to be made in this session, because they belong to whoever creates them.
  await signIn(MARCUS);
  const [free, booked] = (await slots(2)) as [string, string];
  const [lea, other] = [await apply(), await apply()];
  await scheduleInterviewDirect(other, booked);
  await requestInterview(lea, [free], 'free time');
  const service = backend.serviceClient();
  await service.from('users').update({ p_recruitment: false }).eq('email', MARCUS).throwOnError();
  await signIn(RUBEN);
  const interviewer = 'Marcus Hale (no longer recruits)';
  // Interviews that are already booked stay in place; only the name of the interviewer tells that
  // somebody else may have to take over.
  expect(await scheduled(other)).toMatchObject({ interviewer });
  expect(await upcomingInterviews.load()).toContainEqual(
    expect.objectContaining({ candidateId: other, interviewer }),
  );
  expect(await pageOf((await mailsTo(lea))[0]!.link!)).toContain('All of these times are taken');
  await cancelInterview((await scheduled(other))!.id);
  // The cancellation leaves the slot without an interview, but it can't be booked while its owner
  // doesn't recruit.
  await expect(scheduleInterviewDirect(lea, booked)).rejects.toThrow('no longer free');
  // Gives the right back, because later tests sign in as this recruiter again.
  await service.from('users').update({ p_recruitment: true }).eq('email', MARCUS).throwOnError();
});

test('the last outcome of an interview counts', async () => {
  const lea = await apply();
  await scheduleInterviewDirect(lea, (await slots(1))[0]!);
  const { id } = (await scheduled(lea))!;
  // All recorded on the same interview, in this order. Leaving Ready for Onboard goes back to the
  // status from before the outcome, and recording it twice must not make it its own earlier
  // status.
  const outcomes = [
    ['ready_for_onboard', 'Ready for Onboard'],
    ['ready_for_onboard', 'Ready for Onboard'],
    ['rejected', 'Interview Scheduled'],
    ['undecided', 'Interview Scheduled'],
  ] as const;
  for (const [outcome, status] of outcomes) {
    await completeInterview(id, outcome, ' Calm. ');
    expect([outcome, (await fileOf(lea)).candidate.status]).toEqual([outcome, status]);
  }
  const told = (await storyOf(lea)).filter((line) => line.startsWith('Interview completed'));
  // Four recordings leave one line, with the last outcome. The spaces around the note are gone.
  expect(told).toEqual(['Interview completed: No decision yet — Calm.']);
  await expect(cancelInterview(id)).rejects.toThrow('already has an outcome');
  await expect(markNoShow(id)).rejects.toThrow('already has an outcome');
});

test('what one recruiter has recorded of an interview, another doesn’t replace', async () => {
  const [judged, absent] = [await apply(), await apply()];
  const times = await slots(2);
  await scheduleInterviewDirect(judged, times[0]!);
  await scheduleInterviewDirect(absent, times[1]!);
  // The ids are read now, because `scheduled` no longer finds an interview once it has an outcome.
  const [verdict, noShow] = [(await scheduled(judged))!.id, (await scheduled(absent))!.id];
  await completeInterview(verdict, 'rejected', 'Came late');
  await rejectCandidate(judged, false);
  await markNoShow(noShow);

  await signIn(MARCUS);
  // Marking the same no-show doesn't make it Marcus's record.
  await markNoShow(noShow);
  // Neither a verdict nor a no-show can be replaced by a colleague, and the refusal gives the
  // reason without any further detail.
  for (const id of [verdict, noShow]) {
    await expect(completeInterview(id, 'ready_for_onboard', '')).rejects.toMatchObject({
      message: 'This interview already has an outcome.',
    });
  }
  await signIn(RUBEN);
  // The refused attempt has left the first record as it was.
  expect(await storyOf(judged)).toContain('Interview completed: Rejected — Came late');
  // Even whoever recorded the outcome can't make a rejected candidate ready for onboarding. The
  // status has to be changed first, as a step of its own.
  await expect(completeInterview(verdict, 'ready_for_onboard', '')).rejects.toMatchObject({
    message: expect.stringMatching(/^Lea Test \d+ has been rejected. Change the status first.$/),
  });
  // An outcome that doesn't move the candidate forward is accepted, and the rejection stands.
  await completeInterview(verdict, 'undecided', 'Came late');
  expect((await fileOf(judged)).candidate.status).toBe('Rejected');
  // Ruben can correct his own record: the candidate had only waited at another door.
  await completeInterview(noShow, 'ready_for_onboard', '');
  expect((await fileOf(absent)).candidate.status).toBe('Ready for Onboard');
});

test('an interview that has begun stays until it has an outcome', async () => {
  const lea = await apply();
  const [slot] = (await slots(1)) as [string];
  await scheduleInterviewDirect(lea, slot);
  await passTime(slot);
  // Looks for the applicant in the list that the app shows. The `!` on the next line makes the
  // test fail if the interview had already dropped out when its time passed.
  const listed = async () => (await upcomingInterviews.load()).find(({ candidateId }) => candidateId === lea);
  await markNoShow((await listed())!.id);
  expect(await listed()).toBeUndefined();
  expect((await storyOf(lea))[0]).toBe('Interview marked no-show');
});

test('notes are there once, with who wrote them', async () => {
  const lea = await apply();
  // One character more than the line of an activity shows: 80 are kept and the last one becomes an
  // ellipsis, while the payload holds the full text.
  const note = 'x'.repeat(81);
  const id = crypto.randomUUID();
  await addCandidateNote(lea, ` ${note}\n`, id);
  // The same id again, and without the surrounding spaces that the first call had: still one note.
  await addCandidateNote(lea, note, id);
  // Older apps send no id.
  await getDataClient().rpc('add_candidate_note', { p_candidate_id: lea, p_text: note }).throwOnError();
  const [entry, ...older] = (await fileOf(lea)).activity;
  expect(entry).toMatchObject({ actorName: 'Ruben Castle', payload: { text: note } });
  expect(describeActivity(entry!)).toBe(`Note: ${'x'.repeat(80)}…`);
  // What is left besides the note is the entry for the application itself, so neither of the two
  // repeats was stored.
  expect(older).toHaveLength(1);
  // The same text with another id is a new note: somebody may call twice without an answer.
  await addCandidateNote(lea, note);
  // The application and two notes.
  expect((await fileOf(lea)).activity).toHaveLength(3);
});

test('an applicant gets one account, with no more than a preset gives', async () => {
  const lea = await apply();
  const medic = {
    candidateId: lea,
    firstName: 'Lea',
    lastName: 'Test',
    email: 'Lea@Staff.test',
    state: 'ny',
    userLevel: 2,
    pCharting: true,
  };
  // This interview stays open until the end of the test, where its outcome comes in after the
  // hire.
  await scheduleInterviewDirect(lea, (await slots(1))[0]!);
  // Each of these attempts changes one thing about valid input, so the message shows which check
  // refused it.
  await expect(onboardCandidate({ ...medic, userLevel: 10 })).rejects.toThrow('Pick a role preset.');
  await expect(onboardCandidate({ ...medic, email: 'lea@staff' })).rejects.toThrow('valid email');
  const extension = { ...medic, phone: '+1 212-555-0148 ext. 12' };
  await expect(onboardCandidate(extension)).rejects.toThrow("can't be texted");
  await expect(onboardCandidate({ ...medic, state: 'NU' })).rejects.toThrow(
    'There is no state "NU". Enter two letters, such as NY.',
  );
  await expect(onboardCandidate({ ...medic, email: RUBEN })).rejects.toThrow(
    'already belongs to Ruben Castle',
  );
  await onboardCandidate(medic);
  // The same request again is taken as a repeat and succeeds without a second account.
  await onboardCandidate(medic);
  // With the same address but other rights, or for another candidate, it is no longer a repeat and
  // is refused.
  for (const other of [{ userLevel: 5, pEventOps: true }, { candidateId: await apply() }]) {
    await expect(onboardCandidate({ ...medic, ...other })).rejects.toThrow('already belongs to Lea Test');
  }
  await expect(onboardCandidate({ ...medic, email: 'two@staff.test' })).rejects.toThrow(
    'already has a staff account',
  );
  const { data } = await backend
    .serviceClient()
    .from('users')
    .select('id, home_state_id, user_level, p_charting, p_event_ops')
    .eq('email', 'lea@staff.test')
    .throwOnError();
  // Exactly one row, found by the address in small letters although it was typed with capitals.
  // The state typed as "ny" has been resolved to an id.
  expect(data).toEqual([
    {
      id: expect.any(String),
      home_state_id: expect.any(String),
      user_level: 2,
      p_charting: true,
      p_event_ops: false,
    },
  ]);
  expect((await fileOf(lea)).candidate).toMatchObject({
    status: 'Onboarded',
    onboardedUserId: data[0]!.id,
    welcomeEmailSentAt: expect.any(String),
  });

  // An outcome that is recorded late doesn't change the status of somebody who is already onboarded.
  await completeInterview((await scheduled(lea))!.id, 'ready_for_onboard', '');
  expect((await fileOf(lea)).candidate.status).toBe('Onboarded');

  // Recruiters can't create accounts with a higher level than their own.
  const service = backend.serviceClient();
  // Lowers the recruiter to level 3, so that an account with level 5 lies above their own. The
  // level is set back to 5 below for the tests that follow.
  await service.from('users').update({ user_level: 3 }).eq('email', RUBEN).throwOnError();
  const lead = {
    ...medic,
    candidateId: await apply(),
    email: 'lead@staff.test',
    userLevel: 5,
    pEventOps: true,
  };
  await expect(onboardCandidate(lead)).rejects.toThrow('up to your own');
  await service.from('users').update({ user_level: 5 }).eq('email', RUBEN).throwOnError();
});

test('lists are searched by what was typed, and tell how much there is', async () => {
  // In an SQL pattern an underscore matches any one character. The address with an x further down
  // would therefore turn up in the search if the typed text weren't taken literally.
  const under_score = await apply({ email: 'a_b@apply.test', last_name: 'Muñoz', created_date: null });
  const capital = await apply({ email: 'A_B@apply.test ', created_date: '2020-01-01T00:00:00Z' });
  await apply({ email: 'axb@apply.test' });
  const { otherApplications } = await fileOf(under_score);
  // Capitals and the space at the end don't make it a different address.
  expect(otherApplications.map(({ id }) => id)).toEqual([capital]);
  expect(await fetchCandidates({ search: '(a_b@)' })).toMatchObject({
    total: 2,
    rows: [{ id: under_score }, { id: capital }],
  });
  // Nothing but punctuation finds the same as no search at all. The total counts all matches,
  // though only one row is asked for.
  const all = await fetchCandidates({ search: '( , )' }, 0, 1);
  expect(all.total).toBeGreaterThan(40);
  // Candidates without an application date are listed by when they were added, not last.
  const newest = await fetchCandidates({}, 0, 5);
  expect(newest.rows.map(({ id }) => id)).toContain(under_score);

  // The name is found without its tilde. Only one of the two applications has it, but the group
  // still comes whole, with a count of 2.
  for (const search of ['a_b', 'munoz']) {
    const groups = await duplicateGroups(search).loadPage(null);
    expect(groups).toMatchObject({ rows: [{ email: 'a_b@apply.test', count: 2, total: 1 }], next: null });
  }
  // Both totals cover the whole database, so they agree only as long as no applicant is added
  // between the two reads.
  expect(await pipelineStats.load()).toMatchObject({ totalCandidates: all.total, activeCampaigns: 3 });
});

test('who texts sees the names of applicants, but colleagues keep theirs', async () => {
  const { data: maya } = await backend
    .serviceClient()
    .from('users')
    .select('phone')
    .eq('full_name', 'Maya Torres')
    .single()
    .throwOnError();
  const lea = await apply({ phone: '(917) 555-0188' });
  // An applicant with the number of a colleague. The contact has to keep the colleague's name and
  // gets no candidate.
  await apply({ phone: maya.phone });
  const kari = await apply({ first_name: 'Kari', phone: '(+47) 922 34 567' });
  const contacts = backend.serviceClient().from('sms_contacts').select('display_name, candidate_id');
  // The form in which numbers are stored: a ten-digit number gets +1, while one with its own
  // country code keeps it and loses the brackets and spaces.
  const numbers = ['+19175550188', `+1${maya.phone}`, '+4792234567'];
  const { data } = await contacts.in('phone_e164', numbers).order('display_name');
  expect(data).toEqual([
    { display_name: expect.stringContaining('Kari Test'), candidate_id: kari },
    { display_name: expect.stringContaining('Lea Test'), candidate_id: lea },
    { display_name: 'Maya Torres', candidate_id: null },
  ]);
});

test('a posting finds its candidates by all of its links, each once', async () => {
  const input = { title: 'Medics', detailsAndRequirements: '', positions: ['EMT'], state: 'NY' };
  const { id } = await createCampaign(input, crypto.randomUUID());
  // Three kinds of link: by the id of the posting, by its older id, and from the posting's own
  // list of people. The first applicant matches in two ways and must still appear only once.
  const [by_id, by_legacy, linked] = [
    await apply({ source_campaign_id: id, source_campaign: 'old campaign' }),
    await apply({ source_campaign: 'old campaign', status: 'Onboarded' }),
    await apply({ bubble_id: 'old person' }),
  ];
  await backend
    .serviceClient()
    .from('campaigns')
    .update({ bubble_id: 'old campaign', candidates: ['old person'] })
    .eq('id', id)
    .throwOnError();
  const { rows } = await campaignCandidates(id).loadPage(null);
  // Both sides are sorted because the order of the rows isn't what is tested here.
  expect(rows.map((row) => row.id).sort()).toEqual([by_id, by_legacy, linked].sort());
  // One of three is onboarded: 100 / 3, rounded to one decimal, gives 33.3.
  expect(await campaignAnalytics(id).load()).toMatchObject([
    {
      totalCandidates: 3,
      onboardedCount: 1,
      conversionPct: 33.3,
      byStatus: { 'New Candidate': 2, Onboarded: 1 },
    },
  ]);
});

test('who recruits nobody gets nothing', async () => {
  const sofia = await backend.signedIn('sofia@sentrova.test');
  for (const table of ['candidates', 'campaigns', 'interviews', 'interview_slots', 'recruitment_activity']) {
    // Row rules hide rows instead of raising an error, so the answer is an empty list. The name of
    // the table is compared too, to show which one failed.
    expect([table, (await sofia.from(table).select()).data]).toEqual([table, []]);
  }
  const lea = await apply();
  // 42501 is the PostgreSQL code for insufficient privilege: unlike a table, the function refuses
  // outright.
  expect((await sofia.rpc('recruitment_candidate_file', { p_candidate_id: lea })).error?.code).toBe('42501');
  expect((await sofia.storage.from('candidate-files').download('demo/resume.pdf')).data).toBeNull();
  // The client above is separate. The functions of the app use the shared session, so that has to
  // change as well.
  await signIn('sofia@sentrova.test');
  await expect(rejectCandidate(lea, false)).rejects.toThrow();
  await expect(
    onboardCandidate({
      candidateId: lea,
      firstName: 'A',
      lastName: 'B',
      email: 'a@b.test',
      userLevel: 2,
      pCharting: true,
    }),
  ).rejects.toThrow("don't have permission");
  // The file can be read again only as a recruiter. The unchanged status shows that the refused
  // rejection stored nothing.
  await signIn(RUBEN);
  expect((await fileOf(lea)).candidate.status).toBe('New Candidate');
});
