import { allowedDestination } from '../../server/auth/links';

/**
 * The link with which somebody chooses a password. It opens the app on a phone. In a browser there is no app to open, so it
 * leads to the page that asked, whose address is the request's `origin`.
 */
export function passwordPage(page: string | null, token: string): string {
  const link = allowedDestination(page && `${page}/reset-password`);
  link.searchParams.set('token_hash', token);
  return link.href;
}
