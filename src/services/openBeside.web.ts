/** Opens a web page in a new tab, since in this one it would replace the app. */
export async function openBeside(address: string): Promise<void> {
  window.open(address, '_blank', 'noopener');
}
