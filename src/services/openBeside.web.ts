/** In a tab of its own: in this one it would take the place of the app. */
export async function openBeside(address: string): Promise<void> {
  window.open(address, '_blank', 'noopener');
}
