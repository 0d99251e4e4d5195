import { getBolPdfSignedUrl } from '@/api/loads';
import { Button } from '@/components/basics/Button';
import { useSending } from '@/components/forms/useSending';
import { showAlert } from '@/services/alert';
import { openBeside } from '@/services/openBeside';

/** Opens the PDF of a bill of lading, which the office creates. */
export function PaperButton({ path }: { path: string | null }) {
  const { isSending, run } = useSending();
  async function open() {
    if (!path) {
      return showAlert(
        'PDF not available',
        'Generate the PDF from the web app (Resources → Logistics → Trips), then return here to view it.',
      );
    }
    let address: string | undefined;
    const hasAddress = await run(async () => void (address = await getBolPdfSignedUrl(path)), {
      failureTitle: 'Could not load PDF',
      failureMessage: 'The PDF link could not be generated. Try again in a moment.',
    });
    if (!hasAddress) return;
    await run(() => openBeside(address!), {
      failureTitle: 'Error',
      failureMessage: 'Could not open the PDF. Please try again.',
    });
  }
  return (
    <Button
      kind="secondary"
      icon="document-text-outline"
      label="View / Share PDF"
      accessibilityLabel="View or share PDF"
      busy={isSending}
      onPress={() => void open()}
    />
  );
}
