import type { CommunicationLog } from '@/api/texting/logs';

type Row = Pick<CommunicationLog, 'id' | 'direction' | 'senderType' | 'metadata' | 'body'>;

const MENU = /which department would you like to reach\?/i;
const SELECTION = /^\s*\d\s*$/;
const CONFIRMATION = /your message has been (sent|routed)/i;
const ASKED_AGAIN = /didn't recognize/i;

/** A reminder of the firm's rules, which is never folded away. */
export const isCalloutNotice = ({ senderType, metadata }: Row) =>
  senderType === 'agent' && metadata?.agentType === 'callout_policy';

const isRouter = (row: Row) =>
  row.senderType === 'agent' && row.direction === 'outbound' && !isCalloutNotice(row);

function beginsExchange(row: Row): boolean {
  return row.metadata?.routingFlow === 'menu' || (isRouter(row) && MENU.test(row.body));
}

function endsExchange(row: Row): boolean {
  return row.metadata?.routingFlow === 'confirmation' || (isRouter(row) && CONFIRMATION.test(row.body));
}

function continuesExchange(row: Row): boolean {
  const isSelection =
    row.metadata?.routingFlow === 'selection' || (row.direction === 'inbound' && SELECTION.test(row.body));
  return isSelection || (isRouter(row) && ASKED_AGAIN.test(row.body));
}

/**
 * Folds the automatic questions and answers of the office's number under the text that began them. The rows are sorted from
 * the oldest to the newest. Without such a text, the automatic messages show by themselves.
 */
export function foldRouting<Log extends Row>(
  rows: readonly Log[],
): { shown: Log[]; exchanges: Map<string, Log[]> } {
  const shown: Log[] = [];
  const exchanges = new Map<string, Log[]>();
  let trigger: Log | undefined;
  let isOpen = false;
  for (const row of rows) {
    const begins = beginsExchange(row);
    const belongs: boolean = begins || (isOpen && (continuesExchange(row) || endsExchange(row)));
    isOpen = belongs && !endsExchange(row);
    if (trigger && (belongs || isRouter(row))) {
      exchanges.set(trigger.id, [...(exchanges.get(trigger.id) ?? []), row]);
      continue;
    }
    shown.push(row);
    if (row.direction === 'inbound') trigger = row;
  }
  return { shown, exchanges };
}
