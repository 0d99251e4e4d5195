import { allowedDestination } from '../../server/auth/links';

/** Where a mail leads whoever is to choose a password. A browser has no app to open: there it is the page that asked. */
export function passwordPage(request: Request, token: string): string {
  const page = request.headers.get('origin');
  const link = allowedDestination(page && `${page}/reset-password`);
  link.searchParams.set('token_hash', token);
  return link.href;
}
