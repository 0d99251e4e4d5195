import { allowedDestination } from '../../server/auth/links';

/**
 * Where a mail leads whoever is to choose a password. A browser has no app to open: there it is the page that asked, which
 * its request names as its `origin`.
 */
export function passwordPage(page: string | null, token: string): string {
  const link = allowedDestination(page && `${page}/reset-password`);
  link.searchParams.set('token_hash', token);
  return link.href;
}
