import type { Backend } from './backend';
import { Mailbox } from './outside/mailbox';
import { imitateOutside } from './outside/outside';

/** The local back end stands in for the hosted project and the legacy service. Set its `origin` once it listens. */
export function localBackend({
  database,
  tokens,
  folder,
}: Pick<Backend, 'database' | 'tokens' | 'folder'>): Backend {
  const mailbox = new Mailbox();
  const backend: Backend = {
    database,
    tokens,
    folder,
    mailbox,
    origin: '',
    get project() {
      return backend.origin;
    },
    get legacy() {
      return `${backend.origin}/api/1.1/wf`;
    },
    get outside() {
      return outside;
    },
  };
  const outside = imitateOutside(backend, mailbox);
  return backend;
}
