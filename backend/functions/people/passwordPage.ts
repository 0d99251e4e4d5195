import type { FunctionCall } from '../../server/functions/call';

const ON_THIS_MACHINE = /^http:\/\/(localhost|127\.0\.0\.1|\[::1\])(:\d+)?$/;

/**
 * The link with which somebody chooses a password. It leads to the browser page that asked, if that comes from the server
 * itself or, with the local back end, from this machine. A phone gets a page that opens the app: mail programs remove links
 * that do so themselves.
 */
export function passwordPage({ backend, request }: FunctionCall, token: string): string {
  const { origin } = backend;
  const page = request.headers.get('origin') ?? '';
  const isLocal = origin.startsWith('http:') && ON_THIS_MACHINE.test(page);
  const link =
    page === origin || isLocal ? new URL('/reset-password', page) : new URL('/new-password', origin);
  link.searchParams.set('token_hash', token);
  return link.href;
}
