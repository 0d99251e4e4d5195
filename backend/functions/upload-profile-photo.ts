import { FunctionFailure, textIn, type FunctionCall } from '../server/functions/call';
import { activeUser } from './people/caller';

/** Stores the caller's picture in place of the last one, and answers with its link. */
export default async function uploadProfilePhoto(call: FunctionCall) {
  const name = `profile-photos/${await activeUser(call)}.jpg`;
  const picture = Buffer.from(textIn(call.body, 'imageBase64'), 'base64');
  if (picture.length === 0) throw new FunctionFailure(400, 'imageBase64 holds no picture');

  const { origin, tokens } = call.backend;
  const stored = await fetch(`${origin}/storage/v1/object/${name}`, {
    method: 'POST',
    headers: {
      authorization: `Bearer ${tokens.serviceKey}`,
      'content-type': 'image/jpeg',
      'x-upsert': 'true',
    },
    body: picture,
  });
  if (!stored.ok) {
    const { message } = (await stored.json()) as { message: string };
    throw new FunctionFailure(stored.status, message);
  }
  // Each picture has a new link, or phones would go on showing the one that they have kept.
  const address = new URL(call.request.url).origin;
  return { url: `${address}/storage/v1/object/public/${name}?v=${Date.now()}` };
}
