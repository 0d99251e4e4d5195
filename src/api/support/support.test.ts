/** @jest-environment ./src/testing/withBackend.ts */
import { loadNow } from '@/services/data/reads';
import { drafts } from '@/services/unsent/drafts';
import { addToForm } from '@/services/pictures/lostMedia';
import { backend, signIn } from '@/testing/backend';

import type { UserProfile } from '../userProfile';

import { contactOf } from './contacts';
import { buildMetadata, EMPTY_ITEM, itemToForm } from './itemForm';
import {
  activeCounts,
  createSupportItem,
  deleteSupportItem,
  fetchManualArticles,
  fetchSupportItems,
  reorderSupportItems,
  sectionItems,
  updateSupportItem,
  type SupportItem,
} from './items';
import { articleMatchesSearch, filterVisibleManual, MANUAL_CHAPTERS } from './manual';
import {
  generateUploadId,
  INITIAL_FORM,
  REPORT_DRAFT,
  submitReport,
  toPayload,
  type ReportForm,
} from './reports';
import {
  fetchActiveParticipation,
  fetchActiveParticipations,
  findParticipation,
  missingAnswers,
  openSurveys,
  submitResponse,
} from './surveys';

const MARCUS = 'marcus@sentrova.test';
/**
 * Prepares and reads rows directly, whoever `signIn` has signed in at that moment.
 */
const service = backend.serviceClient();

interface Mail {
  subject: string;
  text: string;
  link?: string;
}

async function mails(): Promise<Mail[]> {
  const headers = { authorization: `Bearer ${backend.serviceKey}` };
  return (await fetch(`${backend.url}/local/mail`, { headers })).json() as Promise<Mail[]>;
}
const titles = async () => (await sectionItems('faq').load()).map(({ title }) => title);

/**
 * A test passes its own id when it wants to send the same item twice.
 */
async function add(title: string, id: string = crypto.randomUUID()) {
  return createSupportItem({ section: 'faq', title, active: true }, id);
}

describe('the content', () => {
  // Empties only this section, so that the tests can expect exact lists of titles. Items in other
  // sections stay from one test to the next.
  beforeEach(() => service.from('support_items').delete().eq('section', 'faq').throwOnError());

  test('new items come last, once each, and two who sort at once end with one order', async () => {
    await signIn(MARCUS);
    const id = crypto.randomUUID();
    const a = await add('a');
    const b = await add('b');
    await add('c', id);
    // The item is sent again, as after a lost answer.
    await add('c', id);
    // The second "c" met a row with its own id. `createSupportItem` neither threw nor added a
    // fourth item.
    expect(await titles()).toEqual(['a', 'b', 'c']);

    // Both calls name all three items and run at the same time, so either may come last.
    await Promise.all([reorderSupportItems([id, a.id, b.id]), reorderSupportItems([b.id, a.id, id])]);
    const order = await sectionItems('faq').load();
    // Gaps or equal numbers here would mean that the two orders had been mixed.
    expect(order.map(({ displayOrder }) => displayOrder)).toEqual([0, 1, 2]);
    // The first call asks for c, a, b and the second for b, a, c. One of them must hold as a
    // whole.
    expect(['cab', 'bac']).toContain(order.map(({ title }) => title).join(''));

    // Marcus sorts the items without having seen the new one.
    const late = await add('late');
    // The list leaves out "late", which must then stay behind the items that it names.
    await reorderSupportItems([a.id, b.id, id]);
    expect(await titles()).toEqual(['a', 'b', 'c', 'late']);
    await deleteSupportItem(b.id);
    // The deleted item is still in this list, as on a phone that hasn't heard of it. It is passed
    // over and the others take the order asked for.
    await reorderSupportItems([late.id, id, b.id, a.id]);
    expect(await titles()).toEqual(['late', 'c', 'a']);
  });

  test('what is hidden is seen by its editors only, who alone can change anything', async () => {
    await signIn(MARCUS);
    const item = await add('Where do I park?');
    const active = (await activeCounts.load()).faq;
    await updateSupportItem(item.id, { active: false });
    expect(await titles()).toEqual(['Where do I park?']);
    // The section was emptied before the test, so the count was 1. A section without active items
    // has no key in the counts, and `?? 0` turns that into the 0 that is expected.
    expect((await activeCounts.load()).faq ?? 0).toBe(active! - 1);

    await signIn('sofia@sentrova.test');
    // `sectionItems` doesn't filter by `active`, so it is the backend that keeps the hidden item
    // from Sofia.
    expect(await titles()).toEqual([]);
    const { contacts, faq, manual } = await fetchSupportItems();
    // The manual has a key because the result is built from all section labels, but its articles
    // aren't loaded here.
    expect([contacts.length > 0, faq, manual]).toEqual([true, [], []]);
    // 42501 is the Postgres code for a missing privilege.
    await expect(add('mine')).rejects.toMatchObject({ code: '42501' });
    await expect(reorderSupportItems([item.id])).rejects.toMatchObject({ code: '42501' });
    // An update that she may not make finds no row to change, so it fails as if the item were gone
    // and not with a code for missing rights.
    await expect(updateSupportItem(contacts[0]!.id, { title: 'Changed' })).rejects.toThrow(
      'no longer exists',
    );
    // Deleting ends without an error even though nothing is removed. Only reading the contacts
    // again shows that they are still there.
    await deleteSupportItem(contacts[0]!.id);
    expect((await fetchSupportItems()).contacts).toEqual(contacts);
  });

  test('a contact is called as the linked account, except while that person is deactivated', async () => {
    await signIn(MARCUS);
    const dario = () => service.from('users').select('id, auth_user_id').eq('first_name', 'Dario').single();
    const { data: person } = await dario();
    // The contact is linked by the person's `auth_user_id`, while the updates below find the row
    // in `users` by its own `id`.
    const metadata = { phone: '212-555-0104', supabaseUserId: person!.auth_user_id, linkedName: 'Dario' };
    const contact = { section: 'contacts', title: 'Gate lead', metadata, active: true } as const;
    const { id } = await createSupportItem(contact, crypto.randomUUID());
    // Changes the person's account, then loads the contact anew, so each expectation sees what a
    // reader would get after that change.
    const shown = async (change: object) => {
      await service.from('users').update(change).eq('id', person!.id).throwOnError();
      return contactOf((await fetchSupportItems()).contacts.find((item) => item.id === id)!);
    };
    expect(await shown({ full_name: 'Dario Petrov-Lane' })).toMatchObject({ name: 'Dario Petrov-Lane' });
    expect(await shown({ disabled: true })).toMatchObject({
      name: 'Gate lead',
      phone: '212-555-0104',
      userId: '',
    });
    // Nobody has saved the contact in between, so deactivating the person only hid the link and
    // didn't remove it.
    expect(await shown({ disabled: false })).toMatchObject({
      name: 'Dario Petrov-Lane',
      userId: person!.auth_user_id,
    });

    // The contact is now edited while its link is hidden. The new link must replace the hidden
    // one, or Dario would come back once he is active again.
    await shown({ disabled: true });
    const away = (await fetchSupportItems()).contacts.find((item) => item.id === id)!;
    // The random id belongs to no account, so the name that is shown has to come from
    // `linkedName`.
    const successor = { ...itemToForm(away), linkedUserId: crypto.randomUUID(), linkedName: 'Sofia' };
    await updateSupportItem(id, { metadata: buildMetadata('contacts', successor, away.metadata) });
    expect(await shown({ disabled: false })).toMatchObject({ name: 'Sofia', userId: successor.linkedUserId });
    const { metadata: kept } = (await fetchSupportItems()).contacts.find((item) => item.id === id)!;
    await updateSupportItem(id, {
      metadata: buildMetadata('contacts', { ...successor, linkedUserId: '' }, kept),
    });
    // With the link taken out, a new name for Dario no longer reaches the contact, which is called
    // by its title again.
    expect(await shown({ full_name: 'Dario Petrov' })).toMatchObject({ name: 'Gate lead', userId: '' });
  });
});

describe('an item in its form', () => {
  // Takes stored metadata into the form and back, as when an editor opens an item, makes `changes`
  // and saves it.
  const through = (section: SupportItem['section'], metadata: object, changes: object = {}) => {
    const stored = metadata as Record<string, unknown>;
    const values = itemToForm({ title: 'x', subtitle: null, body: null, active: true, metadata: stored });
    return buildMetadata(section, { ...values, ...changes }, stored);
  };

  test('what it does not show stays as it was', () => {
    const linked = { supabaseUserId: 'id', linkedName: 'Dario', linkedPhotoUrl: 'photo' };
    const contact = {
      phone: '1',
      canCall: true,
      canText: false,
      availability: '',
      timezone: 'America/New_York',
    };
    expect(through('contacts', { ...contact, ...linked })).toEqual({ ...contact, ...linked });
    // Clearing the linked user drops the stored name and photo too, since they belong to the link.
    expect(through('contacts', { ...contact, ...linked }, { linkedUserId: '' })).toEqual(contact);

    const article = { chapter: 'ops', requiredLevel: '3', requiredFlags: ['charting', 'fleet'], tags: [] };
    // The form offers only the permissions in `MANUAL_FLAG_LABELS`. Emptying its choice removes
    // "charting" but keeps "fleet", which an editor couldn't see. The level comes back as a number
    // although it was stored as a text.
    expect(through('manual', article, { manualRequiredFlags: [], manualTags: ' a,, b ,' })).toEqual({
      chapter: 'ops',
      requiredLevel: 3,
      requiredFlags: ['fleet'],
      tags: ['a', 'b'],
    });
    expect(through('faq', { note: 1 })).toEqual({ note: 1 });
  });

  test('lists are written as texts, and empty pieces are dropped', () => {
    // `bestFor` is stored as a text where a list is expected, so the form shows it empty.
    // `canCall` and `canText` aren't stored and get their defaults.
    expect(
      itemToForm({ ...EMPTY_ITEM, metadata: { steps: ['Call', 'Write'], bestFor: 'no list' } }),
    ).toMatchObject({
      steps: 'Call\nWrite',
      bestFor: '',
      canCall: true,
      canText: false,
    });
    const values = { ...EMPTY_ITEM, steps: ' Call \n\n Write', bestFor: 'Pay,, Tax ,' };
    // Only the fields of the given section are written: `bestFor` is filled in but doesn't belong
    // to an escalation. An empty `whoToCall` is still written.
    expect(buildMetadata('escalation', values)).toEqual({ steps: ['Call', 'Write'], whoToCall: '' });
    expect(buildMetadata('departments', values).bestFor).toEqual(['Pay', 'Tax']);
  });
});

describe('the manual', () => {
  // Unless a test says otherwise, the article is in the charting chapter, which itself asks for
  // level 2 and the `charting` permission.
  const article = (title: string, metadata: object = {}): SupportItem => ({
    ...{ id: title, section: 'manual', title, subtitle: null, body: null, displayOrder: 0, active: true },
    metadata: { chapter: 'charting', ...metadata },
  });
  const seenBy = (articles: SupportItem[], levelNumber: number, rights: Partial<UserProfile> = {}) =>
    filterVisibleManual(articles, MANUAL_CHAPTERS, rights as UserProfile, levelNumber).flatMap((group) =>
      group.articles.map(({ title }) => `${group.chapter.key}/${title}`),
    );

  // Each case changes one condition. In the case of "fleet" the profile even has that field set to
  // true, and the article must stay hidden because the app doesn't list the permission.
  test.each([
    ['by their level', { requiredLevel: 3 }, 3, { charting: true }, true],
    ['not below it', { requiredLevel: 3 }, 2, { charting: true }, false],
    ['not without the permission of its chapter', {}, 5, {}, false],
    ['not without its own', { requiredFlags: ['eventOps'] }, 5, { charting: true }, false],
    [
      'never with a permission that nobody has',
      { requiredFlags: ['fleet'] },
      10,
      { charting: true, fleet: true },
      false,
    ],
    ['not in a chapter that there is not', { chapter: 'gone' }, 10, { charting: true }, false],
  ])('somebody sees an article %s', (_, metadata, level, rights, isSeen) => {
    expect(seenBy([article('a', metadata)], level, rights)).toEqual(isSeen ? ['charting/a'] : []);
  });

  test('chapters come in their order, articles in theirs, and nobody sees any before it is known who reads', async () => {
    await signIn('maya@sentrova.test');
    const all = await fetchManualArticles();
    // Loading doesn't narrow the articles to the reader: they come from as many chapters as there
    // are. `filterVisibleManual` does the narrowing.
    expect(new Set(all.map(({ metadata }) => metadata.chapter)).size).toBe(MANUAL_CHAPTERS.length);
    const mixed = [article('b', { chapter: 'shifts' }), article('c'), article('a', { chapter: 'shifts' })];
    // Shifts is the third chapter and charting the seventh. Within shifts, "b" stays before "a"
    // because it was given first.
    expect(seenBy(mixed, 2, { charting: true })).toEqual(['shifts/b', 'shifts/a', 'charting/c']);
    expect(filterVisibleManual(all, MANUAL_CHAPTERS, null, 10)).toEqual([]);
  });

  test('a search finds any part of the texts and tags', () => {
    const item = { ...article('Radio', { tags: ['Walkie-Talkie'] }), body: 'Say your **unit** first' };
    const finds = (text: string) => articleMatchesSearch(item, text);
    // The cases are a query with outer spaces and capitals, a part of a tag, the title, and a
    // blank query, which finds everything.
    expect([' UNIT ', 'talkie', 'radio', '  '].map(finds)).toEqual([true, true, true, true]);
    // The asterisks of the body are searched like any other characters, and so is each space
    // within the query.
    expect(['your  unit', 'channel'].map(finds)).toEqual([false, false]);
  });
});

describe('reports', () => {
  const reporter = { levelNumber: 2, reporterName: 'Maya Torres', reporterRole: 'EMT' };
  // Holds a blank step and a text for another type on purpose: neither may reach the payload.
  const bug = {
    ...INITIAL_FORM,
    reportType: 'bug',
    area: 'Settings',
    whatHappened: 'It closed',
    whatExpected: 'It stays',
    reproSteps: ['Open it', ' ', 'Wait'],
    feedbackText: 'of another type',
  } satisfies ReportForm;

  test('only what the type asks for is sent, and however often, it arrives once', async () => {
    await signIn('maya@sentrova.test');
    const payload = toPayload(bug, null, reporter);
    expect(payload).toMatchObject({ type: 'bug', area: 'Settings' });
    expect(payload.fields).toEqual({
      whatHappened: 'It closed',
      whatExpected: 'It stays',
      reproSteps: ['Open it', 'Wait'],
      screenshotUrl: null,
    });
    // The same form as another type sends only that type's text. `reproSteps` is still there, as
    // an empty list.
    expect(toPayload({ ...bug, reportType: 'feedback' }, null, reporter)).toMatchObject({
      fields: { feedbackText: 'of another type', reproSteps: [], screenshotUrl: null },
    });

    await submitReport(payload, 'once');
    await submitReport(payload, 'once');
    const sent = (await mails()).filter(({ subject }) => subject.startsWith('Bug report'));
    // `toMatchObject` also compares the length of a list, so this proves that two sendings with
    // one key made a single mail.
    expect(sent).toMatchObject([{ subject: 'Bug report from Maya Torres: Settings' }]);
    // The blank step was dropped before numbering, or "Wait" would be number 3.
    expect(sent[0]!.text).toContain('2. Wait');
  });

  test('a photo that was taken when the phone closed the app is in the report that was begun', async () => {
    const begun = { ...INITIAL_FORM, whatHappened: 'It rang twice' };
    await drafts.keep(REPORT_DRAFT, JSON.stringify(begun));
    await addToForm(
      { where: '', draftKey: REPORT_DRAFT, field: 'screenshot', entered: INITIAL_FORM },
      { uri: 'file:///camera.jpg', name: 'camera.jpg', mimeType: 'image/jpeg' },
    );
    const draft = JSON.parse((await drafts.read(REPORT_DRAFT))!) as ReportForm;
    // The picture is added to the kept draft. What had been written there wins over the empty form
    // passed as `entered`.
    expect(draft).toMatchObject({ ...begun, screenshot: { uri: 'file:///camera.jpg' } });
  });

  test('what the form would not send is refused, and mails nobody', async () => {
    const maya = await backend.signedIn('maya@sentrova.test');
    const before = await mails();
    // Calls the function directly, since `toPayload` would never build such bodies.
    const statusOf = async (body: object) =>
      (await maya.functions.invoke('submit-report', { body })).response?.status;
    // The form offers feature requests from level 3 on.
    expect(await statusOf({ type: 'feature', fields: { problemStatement: 'Slow' } })).toBe(403);
    // Turning this object into a text throws, because its `toString` isn't a function. The server
    // must answer that with a refusal and not break.
    expect(await statusOf({ type: 'bug', fields: { reproSteps: [{ toString: 1 }, ' '] } })).toBe(400);
    expect(await mails()).toEqual(before);
  });

  test('nobody has a link made to the picture of somebody else', async () => {
    const path = `screenshots/${generateUploadId()}.png`;
    const maya = await backend.signedIn('maya@sentrova.test');
    const file = new Blob(['picture'], { type: 'image/png' });
    expect((await maya.storage.from('reports').upload(path, file)).error).toBeNull();
    // This only puts the address together. As the next line shows, the address doesn't open the
    // picture by itself.
    const { publicUrl } = maya.storage.from('reports').getPublicUrl(path).data;
    expect((await fetch(publicUrl)).ok).toBe(false);

    await signIn('owen@sentrova.test');
    // Owen names the picture that Maya uploaded, and his report is refused as if there were no
    // such picture.
    await expect(submitReport(toPayload(bug, publicUrl, reporter), 'owen')).rejects.toThrow('is missing');
    await signIn('maya@sentrova.test');
    await submitReport(toPayload(bug, publicUrl, reporter), 'maya');
    const { link } = (await mails()).at(-1)!;
    // The link in the mail does open the picture, unlike the plain address in the payload.
    expect(await (await fetch(link!)).text()).toBe('picture');
  });
});

describe('surveys', () => {
  test('the same answers can be sent again, other ones, empty ones and those of others are refused', async () => {
    const maya = await signIn('maya@sentrova.test');
    const survey = (await fetchActiveParticipation())!;
    expect(survey.campaign.questions.length).toBeGreaterThan(3);
    const answers = {
      overall_rating: { rating: 4, notes: 'Good crew' },
      what_went_well: { text: 'Water' },
      would_return: { value: 'maybe' },
      // The office has taken this question out since the draft was begun.
      parking: { rating: 0, notes: '' },
    };
    const send = (given: object = answers) => submitResponse(survey.id, survey.campaign_id, { ...given });

    await signIn('owen@sentrova.test');
    // P0002 is the Postgres code for no data found: to Owen, Maya's participation doesn't exist.
    await expect(send()).rejects.toMatchObject({ code: 'P0002' });
    await signIn('maya@sentrova.test');
    // Blank values and answers to a question that was never asked count as no answer.
    for (const nothing of [
      {},
      { overall_rating: { rating: 0, notes: '' }, what_went_well: { text: ' \n' } },
      { never_asked: { rating: 5 } },
    ]) {
      await expect(send(nothing)).rejects.toThrow('at least one question');
    }
    // The other answers are good each time, so a single unreadable one is enough to refuse them
    // all.
    for (const nonsense of [{ rating: 99 }, { rating: '5' }, { value: 'perhaps' }, { text: ['x'] }, 5]) {
      await expect(send({ ...answers, overall_rating: nonsense })).rejects.toThrow("can't be read");
    }
    expect([await send(), await send()]).toEqual([null, null]);
    // Different answers after the first ones don't throw. The call returns a text for the reader,
    // where a success returns null.
    expect(await send({})).toContain('have already answered');
    expect(await fetchActiveParticipations()).toEqual([]);
    const { data } = await service
      .from('aar_participants')
      .select('answers')
      .eq('user_id', maya)
      .throwOnError();
    // The later, empty sending has changed nothing, and the answer to the question that was taken
    // out is stored with the rest.
    expect(data).toEqual([{ answers }]);
  });

  test('open ones come by their end, and one that has closed takes no answers', async () => {
    const grace = await signIn('grace@sentrova.test');
    const [first] = await fetchActiveParticipations();
    // Invites Grace to a new survey that ends `hours` from now. A negative number puts the end in
    // the past, and null means no end.
    async function ask(event_name: string, hours: number | null, status = 'active') {
      const deadline = hours === null ? null : new Date(Date.now() + hours * 3_600_000).toISOString();
      const { data } = await service
        .from('aar_campaigns')
        .insert({ event_name, deadline, status })
        .select()
        .single()
        .throwOnError();
      const participant = { campaign_id: data.id, user_id: grace };
      return (await service.from('aar_participants').insert(participant).select().single().throwOnError())
        .data;
    }
    // Created in another order than they should be listed in, so the order of creation can't pass
    // for the right one.
    await ask('no end', null);
    await ask('tomorrow', 24);
    await ask('closed', 24, 'closed');
    const over = await ask('over', -1);
    const open = await fetchActiveParticipations();
    // "closed" is missing because of its status and "over" because of its deadline. A survey
    // without an end comes after all that have one.
    expect(open.map(({ campaign }) => campaign.event_name)).toEqual([
      'tomorrow',
      first!.campaign.event_name,
      'no end',
    ]);
    // Its status is still "active", so the deadline alone closes it. The answers are empty, yet
    // the reader is told that it has closed.
    await expect(submitResponse(over.id, over.campaign_id, {})).rejects.toThrow('has closed');
  });

  test('one that the phone knows opens also without a network', async () => {
    const owen = await signIn('owen@sentrova.test');
    // Loads the surveys while there is a network, so that the phone has them when `fetch` fails
    // below.
    const [survey] = await loadNow(openSurveys(owen));
    const line = jest.spyOn(global, 'fetch').mockRejectedValue(new TypeError('Network request failed'));
    expect(await findParticipation(survey!.campaign_id)).toEqual(survey);
    line.mockRestore();
  });

  test('a required question counts as answered only by what it asks for', () => {
    // The type is also the key, so the expected lists below show which types are missing.
    const question = (type: string, required = true) => ({ key: type, type, label: type, required });
    const all = [question('rating'), question('text'), question('yes_no_maybe'), question('scale')];
    // A rating of 0 is no answer even with a note, and neither is a text of spaces. The required
    // "scale" question isn't reported, though it has no answer.
    expect(missingAnswers(all, { rating: { rating: 0, notes: 'x' }, text: { text: ' ' } })).toEqual([
      'rating',
      'text',
      'yes_no_maybe',
    ]);
    expect(missingAnswers([question('rating', false)], {})).toEqual([]);
  });
});
