import { readdirSync, writeFileSync } from 'node:fs';
import path from 'node:path';

import type { SupabaseClient } from '@supabase/supabase-js';

import { startTestBackend, type SingleBackend } from '../../testing';

const PASSWORD = 'first-password';

interface Person {
  id: string;
  client: SupabaseClient;
  papers: ReturnType<SupabaseClient['storage']['from']>;
}

let backend: SingleBackend;
let ana: Person;
let ben: Person;
beforeAll(async () => {
  backend = await startTestBackend({ schema: path.join(__dirname, 'fixture') });
  ana = await addPerson('ana');
  ben = await addPerson('ben');
});
afterAll(() => backend.stop());

async function addPerson(name: string): Promise<Person> {
  const email = `${name}@example.test`;
  const { data } = await backend
    .serviceClient()
    .auth.admin.createUser({ email, password: PASSWORD, email_confirm: true });
  const client = await backend.signedIn(email, PASSWORD);
  return { id: data.user!.id, client, papers: client.storage.from('papers') };
}

const service = (bucket: string) => backend.serviceClient().storage.from(bucket);

/** How the service words a refusal: the status that it means is in the body. */
const refused = (statusCode: string, message?: string) =>
  expect.objectContaining({ status: 400, statusCode, ...(message ? { message } : {}) });

test('bytes come back as they went, however they were sent', async () => {
  const bytes = Uint8Array.from({ length: 70_000 }, (_, index) => index % 256);
  const form = new FormData();
  form.append('file', new Blob([bytes], { type: 'image/png' }), 'a.png');
  const bodies = { raw: bytes, blob: new Blob([bytes], { type: 'image/png' }), form };
  for (const [name, body] of Object.entries(bodies)) {
    const file = `${ana.id}/sent as ${name} (1).png`;
    const sent = await ana.papers.upload(file, body, {
      contentType: 'image/png',
      cacheControl: '60',
      metadata: { from: 'é' },
    });
    expect(sent).toMatchObject({ data: { path: file, fullPath: `papers/${file}` }, error: null });
    const got = await ana.papers.download(file);
    expect(got.data?.type).toBe('image/png');
    expect(Buffer.from(await got.data!.arrayBuffer()).equals(bytes)).toBe(true);
    const info = await ana.papers.info(file);
    expect(info.data).toMatchObject({
      id: sent.data!.id,
      name: file,
      size: bytes.length,
      contentType: 'image/png',
      cacheControl: 'max-age=60',
      metadata: { from: 'é' },
    });
  }
});

test('policies decide who may write, read, list and remove', async () => {
  const file = `${ana.id}/secret.txt`;
  await ana.papers.upload(file, 'secret');
  const theirs = await ben.papers.upload(`${ana.id}/planted.txt`, 'x');
  expect(theirs.error).toEqual(refused('403', 'new row violates row-level security policy'));

  const strangers = [ben.papers, backend.client().storage.from('papers')];
  for (const papers of strangers) {
    expect((await papers.download(file)).error).toMatchObject({ status: 400 });
    expect((await papers.exists(file)).data).toBe(false);
    expect((await papers.list(ana.id)).data).toEqual([]);
    expect((await papers.remove([file])).data).toEqual([]);
    expect((await papers.createSignedUrl(file, 60)).error).toEqual(refused('404', 'Object not found'));
    expect((await papers.move(file, 'notes/stolen.txt')).error).toEqual(refused('404', 'Object not found'));
    expect((await papers.copy(file, 'notes/stolen.txt')).error).toEqual(refused('404', 'Object not found'));
    expect((await papers.upload(file, 'changed', { upsert: true })).error).toEqual(refused('403'));
  }
  expect(await (await ana.papers.download(file)).data?.text()).toBe('secret');
  expect((await ben.papers.upload('notes/for-ana.txt', 'hello')).error).toBeNull();
});

test('a file is only replaced on request', async () => {
  const file = `${ana.id}/draft.txt`;
  const first = await ana.papers.upload(file, 'one');
  expect((await ana.papers.upload(file, 'two')).error).toEqual(refused('409', 'The resource already exists'));
  expect(await (await ana.papers.download(file)).data?.text()).toBe('one');
  const replaced = await ana.papers.upload(file, 'two', { upsert: true });
  expect(replaced.data?.id).toBe(first.data?.id);
  await ana.papers.update(file, 'three');
  expect(await (await ana.papers.download(file)).data?.text()).toBe('three');
});

test('a bucket limits size and kind', async () => {
  const small = service('small');
  expect((await small.upload('long.txt', 'more than ten')).error).toEqual(
    refused('413', 'The object exceeded the maximum allowed size'),
  );
  expect((await small.upload('page.html', '<p>', { contentType: 'text/html' })).error).toEqual(
    refused('415', 'mime type text/html is not supported'),
  );
  expect((await small.upload('dot.png', 'png', { contentType: 'image/png' })).error).toBeNull();
});

test('folders are listed before files, searched, sorted and paged', async () => {
  const names = ['b.txt', 'a.txt', 'B2.txt', 'sub/x.txt', 'sub/y.txt', 'a_b/z.txt', 'sub.txt'];
  for (const name of names) await ana.papers.upload(`${ana.id}/list/${name}`, name);
  await ana.papers.upload(`${ana.id}/lists/other.txt`, 'x');
  const list = async (folder: string, options = {}) =>
    (await ana.papers.list(`${ana.id}/${folder}`, options)).data?.map(({ name }) => name);

  expect(await list('list')).toEqual(['a_b', 'sub', 'B2.txt', 'a.txt', 'b.txt', 'sub.txt']);
  expect(await list('list/sub/')).toEqual(['x.txt', 'y.txt']);
  expect(await list('list', { search: 'b' })).toEqual(['B2.txt', 'b.txt']);
  expect(await list('list', { limit: 2, offset: 1 })).toEqual(['sub', 'B2.txt']);
  expect(
    await list('list', { sortBy: { column: 'created_at', order: 'desc' }, offset: 2, limit: 2 }),
  ).toEqual(['sub.txt', 'B2.txt']);
  const { data } = await ana.papers.list(`${ana.id}/list`);
  expect(data![0]).toMatchObject({ name: 'a_b', id: null, metadata: null });
  expect(data!.at(-1)).toMatchObject({ name: 'sub.txt', metadata: { size: 7 } });
});

test('at most 1,000 files are removed at once', async () => {
  await ana.papers.upload(`${ana.id}/last`, 'x');
  const names = [...Array.from({ length: 1000 }, (_, number) => `${ana.id}/${number}`), `${ana.id}/last`];
  expect((await ana.papers.remove(names)).error).toEqual(refused('400'));
  expect((await ana.papers.remove(names.slice(1))).data).toMatchObject([{ name: `${ana.id}/last` }]);
});

test('files are copied, moved and removed', async () => {
  const at = (name: string) => `${ana.id}/travel/${name}`;
  await ana.papers.upload(at('one'), 'one');
  expect((await ana.papers.copy(at('one'), at('two'))).data).toEqual({ path: `papers/${at('two')}` });
  expect((await ana.papers.copy(at('one'), at('two'))).error).toEqual(refused('409'));
  expect((await ana.papers.move(at('one'), at('two'))).error).toEqual(refused('409'));
  await ana.papers.move(at('one'), at('three'));
  const removed = await ana.papers.remove([at('two'), at('nothing')]);
  expect(removed.data?.map(({ name }) => name)).toEqual([at('two')]);
  expect((await ana.papers.list(`${ana.id}/travel`)).data?.map(({ name }) => name)).toEqual(['three']);
  expect(await (await ana.papers.download(at('three'))).data?.text()).toBe('one');
});

describe('links', () => {
  test('a public one opens for everybody, a private file has none', async () => {
    await service('pictures').upload('face.png', 'png', { contentType: 'image/png' });
    await service('papers').upload('shown.txt', 'x');
    const publicUrl = (bucket: string, file: string, options = {}) =>
      backend.client().storage.from(bucket).getPublicUrl(file, options).data.publicUrl;
    expect(await (await fetch(publicUrl('pictures', 'face.png'))).text()).toBe('png');
    const resized = await fetch(publicUrl('pictures', 'face.png', { transform: { width: 10 } }));
    expect(await resized.text()).toBe('png');
    const saved = await fetch(publicUrl('pictures', 'face.png', { download: 'Anna é.png' }));
    expect(saved.headers.get('content-disposition')).toContain("filename*=UTF-8''Anna%20%C3%A9.png");
    const hidden = await fetch(publicUrl('papers', 'shown.txt'));
    expect([hidden.status, await hidden.json()]).toMatchObject([400, { statusCode: '404' }]);
  });

  test('a signed one opens its file alone, until it expires', async () => {
    const [file, other] = [`${ana.id}/signed it.txt`, `${ana.id}/unsigned.txt`];
    await ana.papers.upload(file, 'signed');
    await ana.papers.upload(other, 'unsigned');
    const { data } = await ana.papers.createSignedUrl(file, 60);
    expect(await (await fetch(data!.signedUrl)).text()).toBe('signed');
    const forged = await fetch(data!.signedUrl.replace('signed%20it', 'unsigned'));
    expect(await forged.json()).toMatchObject({ error: 'InvalidSignature' });
    const brief = await ana.papers.createSignedUrl(file, 1);
    await new Promise((resolve) => setTimeout(resolve, 2000));
    expect(await (await fetch(brief.data!.signedUrl)).json()).toMatchObject({ error: 'InvalidJWT' });

    const many = await ana.papers.createSignedUrls([file, 'missing'], 60);
    expect(await (await fetch(many.data![0]!.signedUrl!)).text()).toBe('signed');
    expect(many.data![1]).toMatchObject({ path: 'missing', signedUrl: null });
  });

  test('one for an upload lets somebody else write that file, once', async () => {
    const file = `${ana.id}/asked-for.txt`;
    const { data } = await ana.papers.createSignedUploadUrl(file);
    const guest = backend.client().storage.from('papers');
    const elsewhere = await guest.uploadToSignedUrl(`${ana.id}/else.txt`, data!.token, 'x');
    expect(elsewhere.error?.message).toBe('Invalid signature');
    expect((await guest.uploadToSignedUrl(file, data!.token, 'sent')).error).toBeNull();
    expect((await guest.uploadToSignedUrl(file, data!.token, 'again')).error).toEqual(refused('409'));
    expect(await (await ana.papers.download(file)).data?.text()).toBe('sent');
    expect((await ben.papers.createSignedUploadUrl(`${ana.id}/x.txt`)).error).toEqual(refused('403'));
    expect(
      (await fetch(`${backend.url}/storage/v1/object/sign/papers/${file}?token=${data!.token}`)).status,
    ).toBe(400);
  });
});

test('a file that could run as a page opens in a sandbox', async () => {
  const policyOf = async (type: string) => {
    const pictures = service('pictures');
    await pictures.upload('page', '<script>1</script>', { contentType: type, upsert: true });
    const answer = await fetch(pictures.getPublicUrl('page').data.publicUrl);
    expect(answer.headers.get('x-content-type-options')).toBe('nosniff');
    return answer.headers.get('content-security-policy');
  };
  for (const type of ['text/html', 'image/svg+xml', 'Application/XHTML+xml', 'text/xsl']) {
    expect(await policyOf(type)).toContain('sandbox');
  }
  expect(await policyOf('application/pdf')).toBeNull();
});

test('part of a file can be asked for', async () => {
  await service('pictures').upload('digits', '0123456789');
  const url = service('pictures').getPublicUrl('digits').data.publicUrl;
  const part = async (range: string) => {
    const answer = await fetch(url, { headers: { range } });
    return [answer.status, answer.headers.get('content-range'), await answer.text()];
  };
  expect(await part('bytes=2-4')).toEqual([206, 'bytes 2-4/10', '234']);
  expect(await part('bytes=7-99')).toEqual([206, 'bytes 7-9/10', '789']);
  expect(await part('bytes=-3')).toEqual([206, 'bytes 7-9/10', '789']);
  expect((await part('bytes=10-'))[0]).toBe(400);
  expect(await part('lines=1-2')).toEqual([200, null, '0123456789']);
});

test('stored bytes outlive a crash, and those that nothing names any more are removed', async () => {
  const keptFiles = () => readdirSync(path.join(backend.folder, 'files')).length;
  const before = keptFiles();
  const file = `${ana.id}/kept.txt`;
  await ana.papers.upload(file, 'old');
  await ana.papers.upload(file, 'refused');
  await ana.papers.upload(file, 'new', { upsert: true });
  await ana.papers.copy(file, `${ana.id}/copy.txt`);
  expect(keptFiles()).toBe(before + 2);
  await ana.papers.remove([`${ana.id}/copy.txt`]);
  expect(keptFiles()).toBe(before + 1);

  writeFileSync(path.join(backend.folder, 'files/broken-off'), 'half');
  await backend.crash();
  expect(keptFiles()).toBe(before + 1);
  expect(await (await ana.papers.download(file)).data?.text()).toBe('new');
});

test('buckets are made, changed, emptied and deleted with the service key', async () => {
  const { storage } = backend.serviceClient();
  expect((await storage.createBucket('new', { public: false, fileSizeLimit: '1KB' })).data).toEqual({
    name: 'new',
  });
  expect((await storage.createBucket('new', { public: false })).error).toEqual(refused('409'));
  await storage.updateBucket('new', { public: true });
  expect((await storage.getBucket('new')).data).toMatchObject({ public: true, file_size_limit: 1000 });
  expect((await storage.listBuckets()).data?.map(({ id }) => id)).toEqual([
    'new',
    'papers',
    'pictures',
    'small',
  ]);
  await storage.from('new').upload('a/b.txt', 'x');
  expect((await storage.deleteBucket('new')).error).toEqual(refused('409'));
  await storage.emptyBucket('new');
  expect((await storage.deleteBucket('new')).error).toBeNull();
  expect((await storage.from('new').upload('a', 'x')).error).toEqual(refused('404', 'Bucket not found'));

  expect((await ana.client.storage.createBucket('mine', { public: true })).error).toEqual(refused('403'));
  expect((await ana.client.storage.deleteBucket('papers')).error).toEqual(refused('404'));
});

test('nonsense is refused in the form that clients know', async () => {
  const ask = async (method: string, pathname: string, body?: string, headers = {}) => {
    const answer = await fetch(`${backend.url}/storage/v1/${pathname}`, {
      method,
      body,
      headers: { authorization: `Bearer ${backend.serviceKey}`, ...headers },
    });
    const { statusCode, message } = (await answer.json()) as { statusCode?: string; message?: string };
    return { status: answer.status, statusCode, hasMessage: typeof message === 'string' };
  };
  const cases: [expected: string, ...Parameters<typeof ask>][] = [
    ['400', 'POST', 'object/list/papers', '{'],
    ['400', 'POST', 'object/list/papers', '{"prefix":"","limit":-1}'],
    ['400', 'POST', 'object/list/papers', '{"prefix":"\\u0000"}'],
    ['400', 'POST', 'object/sign/papers/x', '{"expiresIn":"soon"}'],
    ['400', 'DELETE', 'object/papers', '{"prefixes":"all"}'],
    ['400', 'POST', 'object/papers/%E0%A4%A', 'x'],
    ['400', 'POST', 'object/papers/%00', 'x'],
    ['400', 'POST', 'object/papers/form', 'x', { 'content-type': 'multipart/form-data; boundary=a' }],
    ['400', 'POST', 'object/papers/data', 'x', { 'x-metadata': 'nonsense' }],
    ['404', 'POST', 'object/nowhere/x', 'x'],
    ['404', 'GET', 'object/papers/..%2F..%2Ftoken-secret'],
    ['404', 'PATCH', 'nothing'],
    ['403', 'GET', 'object/papers/x', undefined, { authorization: 'Bearer nonsense' }],
    ['400', 'GET', 'object/papers/x', undefined, { authorization: '' }],
  ];
  for (const [statusCode, ...request] of cases) {
    expect([request, await ask(...request)]).toEqual([
      request,
      { status: 400, statusCode, hasMessage: true },
    ]);
  }
});
