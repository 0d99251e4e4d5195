import { allowedDestination } from '../../server/auth/links';

/**
 * The link with which somebody chooses a password. It leads to the browser page that asked, whose address is `page`, or else
 * opens the app on a phone.
 */
export function passwordPage(page: string | null, token: string): string {
  const link = allowedDestination(page && `${page}/reset-password`);
  link.searchParams.set('token_hash', token);
  return link.href;
}
