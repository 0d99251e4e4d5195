import { getBolPdfSignedUrl } from '@/api/loads';
import { Button } from '@/components/basics/Button';
import { useSending } from '@/components/forms/useSending';
import { explainError } from '@/lib/text/errorText';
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
    const findAddress = async () => (address = await getBolPdfSignedUrl(path));
    await run(() => openBeside(findAddress()), {
      explain(error) {
        const [title, message] = address
          ? ['Error', 'Could not open the PDF. Please try again.']
          : ['Could not load PDF', 'The PDF link could not be generated. Try again in a moment.'];
        return { title, message: explainError(error, message) };
      },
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
