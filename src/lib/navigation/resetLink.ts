/** Whether this address is the one that a mail about a forgotten password leads to, in the app or in the browser. */
export function isPasswordResetLink(url: string): boolean {
  return /^(sentrova:\/|https?:\/\/[^/?#]+)\/reset-password([?#]|$)/i.test(url);
}
