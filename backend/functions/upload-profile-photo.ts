import { askProject } from '../server/functions/askProject';
import { FunctionFailure, textIn, type FunctionCall } from '../server/functions/call';
import { activeUser } from './people/caller';

/** Stores a picture of the caller and answers with its link. Others see it once the caller's profile names that link. */
export default async function uploadProfilePhoto(call: FunctionCall) {
  const account = await activeUser(call);
  const picture = Buffer.from(textIn(call.body, 'imageBase64'), 'base64');
  if (picture.length === 0) throw new FunctionFailure(400, 'imageBase64 holds no picture');

  const name = `${account}/${Date.now()}.jpg`;
  const { backend } = call;
  await askProject(backend, 'POST', `storage/v1/object/profile-photos/${name}`, {
    body: picture,
    type: 'image/jpeg',
  });
  const prefixes = await replacedPictures(call, account, name);
  if (prefixes.length > 0) {
    await askProject(backend, 'DELETE', 'storage/v1/object/profile-photos', { body: { prefixes } });
  }
  return { url: `${backend.project}/storage/v1/object/public/profile-photos/${name}` };
}

/** The caller's earlier pictures, except the one that their profile still shows. */
async function replacedPictures({ asService }: FunctionCall, account: string, newest: string) {
  const { rows } = await asService((sql) =>
    sql.query<{ name: string }>(
      `select name from storage.objects
      where bucket_id = 'profile-photos' and starts_with(name, $1 || '/') and name <> $2
        and not exists (select from public.users where auth_user_id = $1::uuid and avatar_url like '%/' || name)`,
      [account, newest],
    ),
  );
  return rows.map(({ name }) => name);
}
