import { allowedDestination } from '../../server/auth/links';
import type { FunctionCall } from '../../server/functions/call';

/**
 * The link with which somebody chooses a password. It leads to the browser page that asked, if that comes from this machine or
 * from the server itself. A phone gets a page that opens the app: mail programs remove links that do so themselves.
 */
export function passwordPage({ backend, request }: FunctionCall, token: string): string {
  const page = request.headers.get('origin');
  const asked = page && `${page}/reset-password`;
  const destination = asked && page === backend.origin ? new URL(asked) : allowedDestination(asked);
  const isApp = destination.protocol === 'sentrova:';
  const link = isApp ? new URL('/new-password', backend.origin) : destination;
  link.searchParams.set('token_hash', token);
  return link.href;
}
