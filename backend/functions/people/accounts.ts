import type { FunctionBackend } from '../../server/functionBackend';
import { askProject, ProjectRefusal } from '../../server/functions/askProject';
import { FunctionFailure } from '../../server/functions/call';

interface NewAccount {
  email: string;
  /** Without it, the person chooses one by a link. */
  password?: string;
}

/** Makes an account and returns its id. Fails with 409 if the address has one, and with 400 if the password is too weak. */
export async function addAccount(backend: FunctionBackend, { email, password }: NewAccount): Promise<string> {
  try {
    const { id } = await askProject<{ id: string }>(backend, 'POST', 'auth/v1/admin/users', {
      body: { email, password, email_confirm: password !== undefined },
    });
    return id;
  } catch (error) {
    if (!(error instanceof ProjectRefusal)) throw error;
    if (error.code === 'email_exists')
      throw new FunctionFailure(409, `${email} already belongs to another user.`);
    throw error.code === 'weak_password' ? new FunctionFailure(400, error.message) : error;
  }
}

/** The secret of a link by which somebody chooses a new password. It ends the link before it. */
export async function passwordToken(backend: FunctionBackend, email: string): Promise<string> {
  const { hashed_token } = await askProject<{ hashed_token: string }>(
    backend,
    'POST',
    'auth/v1/admin/generate_link',
    { body: { type: 'recovery', email } },
  );
  return hashed_token;
}
