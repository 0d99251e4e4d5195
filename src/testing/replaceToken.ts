import { Tokens } from '../../backend/local/tokens';
import { currentSession, keepSession } from '../services/signIn/ownSession';

import { backend } from './backend';

interface Life {
  /** In seconds, as the server sees it. */
  real: number;
  /** In seconds, as the phone sees it. */
  believed: number;
}

/** Gives the signed-in user a token that lasts another time than usual. */
export async function replaceToken({ real, believed }: Life): Promise<void> {
  const session = (await currentSession())!;
  const tokens = new Tokens(backend.folder);
  const {
    exp: _exp,
    iat: _iat,
    ...claims
  } = tokens.readClaims(session.access_token) as Record<string, unknown>;
  await keepSession({
    ...session,
    access_token: tokens.sign(claims, real),
    expires_at: Date.now() / 1000 + believed,
  });
}
