/** @jest-environment ./src/testing/withBackend.ts */
import { randomUuid } from '@/lib/randomUuid';
import { openLocalFile } from '@/services/device/localFile';
import type { FileRequest } from '@/services/pictures/uploadFile';
import { forgetSignedLinks } from '@/services/pictures/signedLinks';
import { signIn } from '@/testing/backend';

import { getAttachmentLink, uploadAttachment } from './attachments';
import { deleteMessage, fetchMessageById, sendMessage } from './messages';

const OWEN_AND_MAYA = '7d000000-0000-4000-8000-000000000001';

jest.mock('@/services/device/localFile');
jest.mock('@/services/pictures/openPicture', () => ({
  openPicture: () => Promise.reject(new Error('Unknown format')),
}));
jest.mock('@/services/pictures/sendFile', () => ({
  async sendFile({ url, headers }: FileRequest) {
    const response = await fetch(url, { method: 'POST', headers, body: 'What is in it' });
    return { status: response.status, body: await response.text() };
  },
}));

const fileOf = (size: number) =>
  jest.mocked(openLocalFile).mockResolvedValue({ size, readBase64: async () => '' });

async function signInAs(name: string): Promise<string> {
  await forgetSignedLinks();
  return signIn(`${name}@sentrova.test`);
}

beforeEach(() => {
  jest.spyOn(console, 'log').mockImplementation();
  fileOf(52_428_800);
});

test('a file is attached once, and opens for the members until the message is deleted', async () => {
  const maya = await signInAs('maya');
  const { id } = await sendMessage(maya, OWEN_AND_MAYA, '', { id: randomUuid() });
  const file = {
    id: randomUuid(),
    uri: 'file:///report',
    name: 'shift report (final).pdf',
    mimeType: 'application/pdf',
  };
  const attachment = await uploadAttachment(id, file);
  expect(await uploadAttachment(id, file)).toEqual(attachment);
  expect(attachment).toMatchObject({ fileName: file.name, fileSize: 52_428_800 });
  expect(attachment.url).toMatch(/-shift_report__final_\.pdf$/);

  await signInAs('owen');
  expect((await fetchMessageById(id))!.attachments).toEqual([attachment]);
  expect((await fetch(attachment.url)).ok).toBe(false);
  expect(await (await fetch(await getAttachmentLink(attachment.url))).text()).toBe('What is in it');
  await expect(uploadAttachment(id, { ...file, id: randomUuid() })).rejects.toThrow(/^Upload failed: /);

  await signInAs('grace');
  await expect(getAttachmentLink(attachment.url)).rejects.toThrow();
  await signInAs('maya');
  await deleteMessage(id);
  await expect(getAttachmentLink(attachment.url)).rejects.toThrow();
});

test('a film that is too large is refused before it is sent', async () => {
  const film = { id: randomUuid(), uri: 'file:///film', name: 'film.mp4', mimeType: 'video/mp4' };
  fileOf(62_914_560);
  await expect(uploadAttachment(randomUuid(), film)).rejects.toMatchObject({
    message: 'File too large. Maximum size is 50MB, but file is 60.0MB',
    code: '413',
  });
});

test('a picture that nobody can take its place out of stays on the phone', async () => {
  const picture = { id: randomUuid(), uri: 'file:///photo', name: 'photo.heic', mimeType: 'image/heic' };
  await expect(uploadAttachment(randomUuid(), picture)).rejects.toMatchObject({
    message: "This picture can't be opened. Please choose another one.",
    code: '415',
  });
});
