/** (555) 123-4567; a number from elsewhere stays as it is. */
export function formatPhoneNumber(number: string): string {
  const [, area, exchange, line] = /^1?(\d{3})(\d{3})(\d{4})$/.exec(number.replace(/\D/g, '')) ?? [];
  return area ? `(${area}) ${exchange}-${line}` : number;
}
