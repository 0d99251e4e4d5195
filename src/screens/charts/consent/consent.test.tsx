/** @jest-environment ./src/testing/withBackend.ts */
import { act, fireEvent, screen, waitFor } from '@testing-library/react-native';

import { signatureResult } from '@/components/editors/signatureResult';
import { navigationRef } from '@/services/navigation';
import { backend } from '@/testing/backend';
import { openScreen } from '@/testing/openScreen';
import { pressOnceThere as press } from '@/testing/press';

/**
 * Finds a seeded chart by its patient and applies the changes. The patient is written back
 * unchanged so that the update has a column even without changes. `single` together with
 * `throwOnError` makes the test fail here unless exactly one chart matches.
 */
async function chartOf(patient: string, changes: object = {}): Promise<string> {
  const { data } = await backend
    .serviceClient()
    .from('charts')
    .update({ patient_record: patient, ...changes })
    .eq('patient_record', patient)
    .select('id')
    .single()
    .throwOnError();
  return data.id;
}

/**
 * Reads the rows straight from the backend, oldest first, so `.at(-1)` is the latest one. The two
 * tables name their time column differently.
 */
async function rowsOf(table: 'guardian_authorizations' | 'chart_signatures', chartId: string) {
  const order = table === 'chart_signatures' ? 'signed_at' : 'created_at';
  const rows = await backend.serviceClient().from(table).select().eq('chart_id', chartId).order(order);
  return rows.data!;
}

/** Hands back a signature as the signature pad does. */
async function sign(box: RegExp, path: string): Promise<void> {
  await press(box);
  await screen.findByLabelText('Signature pad');
  // The result has to be there before the pad closes, since the form picks it up on return. The
  // key must be the one that the form gave to its picker.
  signatureResult.set({ fieldKey: 'signature', value: path });
  act(() => navigationRef.goBack());
  // The changed label shows that the form has taken the signature; a save before that would find
  // nothing to send.
  await screen.findByRole('button', { name: /: sign again$/ });
}

// Faults are set on the backend rather than on a screen, so one that is left over could reach the
// next test.
afterEach(() => backend.liftFaults());

test('a wrong number gets nothing to answer, and the next text goes to the right one', async () => {
  const chartId = await chartOf('Lena Ortiz');
  await openScreen('maya@sentrova.test', 'GuardianAuth', { chartId });
  await press(/^Guardian Information/);
  fireEvent.changeText(await screen.findByLabelText('GUARDIAN NAME'), ' Maria Ortiz ');
  fireEvent.changeText(screen.getByLabelText('PHONE NUMBER'), '(212) 555-0199');
  await press('Done');
  // The relationship is still missing, so the app has to complain before anything is sent.
  await press('Send Authorization Request');
  await screen.findByText('Please fill in guardian name, phone, and relationship.');
  await press('OK');
  fireEvent.press(screen.getByRole('radio', { name: 'Parent' }));

  // The app sends a failed request again by itself, so it must fail more than once.
  await backend.fault({ kind: 'fail', path: 'send-guardian-auth-sms', times: 3 });
  // This attempt uses up the faults and ends in an error, so the next press gets through.
  await press('Send Authorization Request');
  await screen.findByText('Failed to send authorization request. Please try again.', {}, { timeout: 5_000 });
  await press('OK');
  await press('Send Authorization Request');
  await screen.findByText('(212) 555-0199');
  await press('Wrong number? Resend');
  await screen.findByText(/Maria Ortiz • /);
  // There are two requests, the one whose text failed and the one that went out before the number
  // was found wrong. Both have to end as withdrawn, so that neither link can still be answered.
  await waitFor(async () =>
    expect((await rowsOf('guardian_authorizations', chartId)).map(({ status }) => status)).toEqual([
      'withdrawn',
      'withdrawn',
    ]),
  );

  // An override is still possible after the requests were withdrawn, and it needs a reason.
  await press('Discharge without guardian auth (override)');
  fireEvent.press(await screen.findByRole('radio', { name: 'Guardian unreachable' }));
  await press('Record Override & Allow Discharge');
  await screen.findByText('Override on File');
});

test('a guardian’s number keeps its country', async () => {
  const chartId = await chartOf('Marcus Feld');
  await openScreen('owen@sentrova.test', 'GuardianAuth', { chartId, patientName: 'Marcus Feld' });
  await press(/^Guardian Information/);
  fireEvent.changeText(await screen.findByLabelText('GUARDIAN NAME'), 'Leif Ortiz');
  // Eight digits without a country code can't be texted. The same digits after +47 can, and the
  // code must survive up to the sending.
  fireEvent.changeText(screen.getByLabelText('PHONE NUMBER'), '922 34 567');
  await press('Done');
  fireEvent.press(screen.getByRole('radio', { name: 'Parent' }));
  await press('Send Authorization Request');
  await screen.findByText(/^This number can't be texted/);
  await press('OK');
  await press(/^Guardian Information/);
  fireEvent.changeText(await screen.findByLabelText('PHONE NUMBER'), '+47 922 34 567');
  await press('Done');
  await press('Send Authorization Request');
  await screen.findByText('Request Sent');
  const headers = { apikey: backend.serviceKey };
  const sent = await fetch(`${backend.url}/local/mail`, { headers });
  // The last message that the local backend sent has the number without spaces but with its
  // country code.
  expect(((await sent.json()) as { to: string }[]).at(-1)!.to).toBe('+4792234567');

  // The telephone service reports that it is a landline.
  const requests = backend.serviceClient().from('guardian_authorizations');
  // Changes the row behind the app's back. The open screen has to notice this by itself, as
  // nothing is pressed before the message appears.
  await requests.update({ status: 'sms_failed' }).eq('chart_id', chartId).throwOnError();
  await screen.findByText("Marcus Feld\nThe guardian didn't get the link. Call them instead.");
  await press('OK');
  // After the failure the form is back with the guardian's details, so they needn't be typed
  // again.
  await screen.findByText(/^Leif Ortiz/);

  // The guardian's phone answers STOP, after which another request to that number must be turned
  // down with a reason.
  const stop = JSON.stringify({ from: '+4792234567', text: 'STOP' });
  await fetch(`${backend.url}/local/phone`, { method: 'POST', headers, body: stop });
  await press('Send Authorization Request');
  await screen.findByText('This number has opted out of texts. Call them instead.');
});

test('an answer names its patient, also over the chart of another one', async () => {
  const chartId = await chartOf('Priya Raman');
  await openScreen('owen@sentrova.test', 'GuardianAuth', { chartId, patientName: 'Priya Raman' });
  await press(/^Guardian Information/);
  // No phone number is entered, because showing the QR code works without one.
  fireEvent.changeText(await screen.findByLabelText('GUARDIAN NAME'), 'Anita Raman');
  await press('Done');
  fireEvent.press(screen.getByRole('radio', { name: 'Parent' }));
  await press(/show QR/);
  await screen.findByText('Show this to the guardian');
  const other = await chartOf('Lena Ortiz');
  // Leaves the first patient's screen before the answer comes. The message must then name the
  // first patient, as the chart on screen belongs to another.
  act(() => navigationRef.navigate('ChartDetail', { chartId: other }));
  await backend
    .serviceClient()
    .from('guardian_authorizations')
    .update({ status: 'completed', authorize_treatment: true, authorize_transport: false })
    .eq('chart_id', chartId)
    .throwOnError();
  await screen.findByText('Priya Raman\nTreatment: Yes\nTransport: No');
});

test('a father’s answers that were kept for later come back under his name, not under the mother’s', async () => {
  const chartId = await chartOf('Lena Ortiz');
  // Opens the same chart's form for a given guardian, so that only the prefilled name differs
  // between the calls.
  const open = (prefilledGuardianName: string) =>
    openScreen('maya@sentrova.test', 'GuardianManualComplete', {
      chartId,
      prefilledGuardianName,
      prefilledRelationship: 'Parent',
    });
  await open('Luis Ortiz');
  fireEvent.changeText(await screen.findByLabelText('Provider Notes (optional)'), 'On the phone');
  // Unmounting stands for the app being closed: nobody leaves the form, so nobody is asked to
  // discard the notes.
  screen.unmount();

  await open('Maria Ortiz');
  await screen.findByDisplayValue('On the phone');
  // The draft wins over the prefilled name. Otherwise the father's answers would be recorded as
  // the mother's.
  screen.getByDisplayValue('Luis Ortiz');
  act(() => navigationRef.goBack());
  // Discarding removes the draft, so the next form starts with the name it is given.
  await press('Discard');
  screen.unmount();

  await open('Maria Ortiz');
  await screen.findByDisplayValue('Maria Ortiz');
});

test('a guardian’s answers can’t be changed on the screen while they are being sent', async () => {
  const chartId = await chartOf('Marcus Feld');
  await openScreen('owen@sentrova.test', 'GuardianManualComplete', {
    chartId,
    prefilledGuardianName: 'Maria Feld',
    prefilledRelationship: 'Parent',
  });
  // The form asks about treatment and then transport, so each answer occurs twice and index 1 is
  // transport.
  const answers = (name: string) => screen.getAllByRole('radio', { name });
  for (const yes of answers('Yes, authorize')) fireEvent.press(yes);
  await press(/^Provider Signature/);
  await screen.findByLabelText('Signature pad');
  // This form uses another field key than the signature screen, which is why the `sign` helper
  // doesn't fit here.
  signatureResult.set({ fieldKey: 'guardianProviderSignature', value: 'M 1.0 1.0 L 9.0 9.0' });
  act(() => navigationRef.goBack());
  await screen.findByRole('button', { name: /: sign again$/ });

  // The delay keeps the save under way long enough for a press to fall into it.
  await backend.fault({ kind: 'slow', path: 'guardian_authorizations', delayMs: 1_000 });
  await press('Record Verbal Consent');
  fireEvent.press(answers('No, decline')[1]!);
  // Checked right after the press, while sending: the screen must keep showing what is being
  // stored. The row read at the end has to agree with it.
  expect(answers('Yes, authorize')[1]).toBeChecked();
  await waitFor(() => expect(navigationRef.getCurrentRoute()?.name).toBe('Blank'), { timeout: 5_000 });
  expect((await rowsOf('guardian_authorizations', chartId)).at(-1)!.authorize_transport).toBe(true);
});

test('who consented to care hasn’t signed a refusal, and what is stored counts though the chart can’t be read', async () => {
  const chartId = await chartOf('Marcus Feld', { disposition: 'Refused Care' });
  // Puts a consent signature on a chart whose disposition is now a refusal of care. Its statement
  // differs from the one the form asks for, so it must not count.
  await backend
    .serviceClient()
    .from('chart_signatures')
    .insert({
      chart_id: chartId,
      sig_type: 'patient',
      signature_data: 'M 1 1',
      statement: 'I consent to care',
    })
    .throwOnError();
  await openScreen('owen@sentrova.test', 'SignatureCapture', {
    chartId,
    sigType: 'patient',
    existingSignatureData: 'M 1 1',
  });
  // The button says "Save" instead of "Update" and is disabled, which shows that the form holds no
  // signature although one was passed in.
  expect(await screen.findByRole('button', { name: 'Save Signature' })).toBeDisabled();
  await screen.findByText(/against medical advice/);
  await sign(/^Patient Signature/, 'M 1.0 1.0 L 9.0 9.0');

  await backend.fault({ kind: 'fail', path: 'chart_signatures', method: 'POST' });
  await press('Save Signature');
  await screen.findByText('Failed to save signature. Please try again.');
  await press('OK');
  // From here on the chart can't be read. The signature itself can be stored, and the form has to
  // close on that alone.
  await backend.fault({ kind: 'fail', path: '/rest/v1/charts', method: 'GET', times: null });
  await press('Save Signature');
  await waitFor(() => expect(navigationRef.getCurrentRoute()?.name).not.toBe('SignatureCapture'));
  // The first row is the consent from the start of the test and is skipped. An empty `more` proves
  // that the failed attempt and the retry together left just one new row.
  const [, refusal, ...more] = await rowsOf('chart_signatures', chartId);
  expect(refusal).toMatchObject({ signature_data: 'M 1.0 1.0 L 9.0 9.0' });
  expect(refusal.statement).toMatch(/against medical advice/);
  expect(more).toEqual([]);
});

test('a signature that arrives while its form is open again closes that, and is there once', async () => {
  const chartId = await chartOf('Marcus Feld');
  // `as const` keeps the kind of signature as a literal type, which the route's params ask for.
  const params = { chartId, sigType: 'discharge' } as const;
  await openScreen('owen@sentrova.test', 'SignatureCapture', params);
  await sign(/^Discharge Signature/, 'M 4.0 4.0');
  // Slow enough to leave the form and open it again before the signature has arrived.
  await backend.fault({ kind: 'slow', path: 'chart_signatures', method: 'POST', delayMs: 2_000 });
  await press('Save Signature');
  act(() => navigationRef.goBack());
  act(() => navigationRef.navigate('SignatureCapture', params));
  // The reopened form shows the drawing from the draft, as the save hasn't finished yet.
  await screen.findByRole('button', { name: 'Discharge Signature: sign again' });
  // Nobody presses anything here: the arrival itself closes the form. The timeout has to be longer
  // than the two seconds of delay.
  await waitFor(() => expect(navigationRef.getCurrentRoute()?.name).toBe('Blank'), { timeout: 5_000 });
  const signatures = await rowsOf('chart_signatures', chartId);
  expect(signatures.filter((row) => row.signature_data === 'M 4.0 4.0')).toHaveLength(1);
});

test('a provider who signs for a missing witness gives their own name and signature', async () => {
  const chartId = await chartOf('Marcus Feld');
  await openScreen('owen@sentrova.test', 'SignatureCapture', { chartId, sigType: 'witness' });
  await sign(/^Witness Signature/, 'M 2.0 2.0');

  // The phone ends the app, and what was signed is still there.
  screen.unmount();
  await openScreen('owen@sentrova.test', 'SignatureCapture', { chartId, sigType: 'witness' });
  await screen.findByRole('button', { name: 'Witness Signature: sign again' });

  fireEvent.press(screen.getByRole('checkbox', { name: 'No witness available' }));
  // Ticking the box drops the witness's drawing, so it can't be stored under the provider's name.
  expect(screen.getByRole('button', { name: 'Save Signature' })).toBeDisabled();
  await press(/^Provider Signature: tap/);
  // The provider signs in person here, and the pad offers their saved signature.
  await screen.findByRole('button', { name: 'Use saved' });
  signatureResult.set({ fieldKey: 'signature', value: 'M 3.0 3.0' });
  act(() => navigationRef.goBack());
  await screen.findByRole('button', { name: /: sign again$/ });
  await press('Save Signature');
  await waitFor(async () =>
    expect((await rowsOf('chart_signatures', chartId)).at(-1)).toMatchObject({
      signer_name: 'Owen',
      signer_relation: 'provider',
      signature_data: 'M 3.0 3.0',
    }),
  );
  // Kept to show later that a cancelled question stores nothing.
  const stored = await rowsOf('chart_signatures', chartId);

  // Another provider opens the signature that the first one gave in lieu. The form would now send
  // the second provider's name with the first one's drawing.
  const openAsGrace = () =>
    openScreen('grace@sentrova.test', 'SignatureCapture', {
      chartId,
      sigType: 'witness',
      existingSignatureData: 'M 3.0 3.0',
      existingSignerName: 'Owen',
      existingSignerRelation: 'provider',
    });
  // Waits until the latest row has the second provider's name and the given drawing.
  const seeStored = (signature_data: string) =>
    waitFor(async () => {
      const last = (await rowsOf('chart_signatures', chartId)).at(-1);
      expect(last).toMatchObject({ signer_name: 'Grace', signature_data });
    });
  screen.unmount();
  await openAsGrace();
  await press('Update Signature');
  await screen.findByText('Owen gave this signature. Is Grace the same person?');
  await press('Cancel');
  // Cancelling the question leaves the rows exactly as they were.
  expect(await rowsOf('chart_signatures', chartId)).toEqual(stored);
  await press('Update Signature');
  await press('Same person');
  // Once confirmed, the old drawing is stored again under the new name.
  await seeStored('M 3.0 3.0');

  screen.unmount();
  await openAsGrace();
  // A new drawing belongs to whoever is signing now, so this save goes through without the
  // question.
  await sign(/^Provider Signature/, 'M 5.0 5.0');
  await press('Update Signature');
  await seeStored('M 5.0 5.0');
});
