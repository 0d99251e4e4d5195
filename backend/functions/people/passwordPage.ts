import { allowedDestination } from '../../server/auth/links';

/**
 * The link with which somebody chooses a password. It leads to the browser page that asked, whose address is `page`, if it
 * comes from this machine or from the server at `origin`, or else opens the app on a phone.
 */
export function passwordPage(page: string | null, token: string, origin: string): string {
  const asked = page && `${page}/reset-password`;
  const link = asked && page === origin ? new URL(asked) : allowedDestination(asked);
  link.searchParams.set('token_hash', token);
  return link.href;
}
