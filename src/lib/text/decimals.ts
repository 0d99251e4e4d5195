const THOUSANDS = /^[1-9]\d{0,2}(,\d{3})+(\.\d*)?$/;

/** What somebody typed as a number. A comma is a decimal point, and "1,000" a thousand all the same. */
export function readDecimal(text: string): number | null {
  const typed = text.trim();
  const plain = THOUSANDS.test(typed) ? typed.replaceAll(',', '') : typed.replace(',', '.');
  return /^(\d+\.?\d*|\.\d+)$/.test(plain) ? Number(plain) : null;
}
