import { useRef, useState } from 'react';

import { markOfItems, signBol, type BillOfLading } from '@/api/loads';
import { Column } from '@/components/basics/Box';
import { Button } from '@/components/basics/Button';
import { signaturePad } from '@/components/editors/pickers';
import { usePicker } from '@/components/editors/usePicker';
import { useDraft } from '@/components/forms/useDraft';
import { useLeaveGuard } from '@/components/forms/useLeaveGuard';
import { useSending } from '@/components/forms/useSending';
import { SignatureDisplay } from '@/components/signature/SignatureDisplay';
import { showAlert } from '@/services/alert';
import { sendAgainIfLost } from '@/services/unsent/lostAnswer';

interface Signed {
  signature: string;
  /** Identifies the list of items that the driver saw when they signed. */
  mark: number;
}

/**
 * Lets the driver sign for a load, and sends the signature. If that fails, the phone keeps the signature, to be sent again.
 */
export function SignButton({ bol: { id, status, items } }: { bol: BillOfLading }) {
  const { isSending, run } = useSending();
  const mark = markOfItems(items);
  const readList = useRef(mark);
  const [unsent, setUnsent] = useState<Signed | null>(null);
  // The load was signed on another phone meanwhile, or its items have changed.
  if (unsent !== null && (status !== 'ready' || unsent.mark !== mark)) setUnsent(null);
  const dropDraft = useDraft(`load:${id}`, unsent, setUnsent);
  useLeaveGuard(status === 'ready' && unsent !== null && !isSending, {
    title: 'Discard the signature?',
    message: 'It has not been sent yet.',
    onDiscard: dropDraft,
  });
  const openPad = usePicker(
    signaturePad,
    `bol_${id}`,
    (signature) => void send({ signature, mark: readList.current }),
  );

  async function send(signed: Signed) {
    setUnsent(signed);
    const isDone = await run(
      async () => {
        if (await sendAgainIfLost(() => signBol(id, signed.signature, signed.mark))) return;
        showAlert('Already signed', 'This load was already signed. The first signature stands.');
      },
      {
        failureTitle: 'Signature failed',
        failureMessage: 'Could not save your signature. Please try again.',
      },
    );
    if (!isDone) return;
    dropDraft();
    setUnsent(null);
  }

  if (status !== 'ready') return null;
  if (unsent !== null && !isSending) {
    return (
      <Column gap="sm">
        <SignatureDisplay data={unsent.signature} />
        <Button label="Send signature" icon="refresh" onPress={() => void send(unsent)} />
      </Column>
    );
  }
  return (
    <Button
      icon="create-outline"
      label="Sign & Depart"
      accessibilityLabel="Sign and depart"
      busy={isSending}
      onPress={() => {
        readList.current = mark;
        openPad({ title: 'Sign & Depart' });
      }}
    />
  );
}
