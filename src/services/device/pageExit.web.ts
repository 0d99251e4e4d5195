/** The browser asks before it reloads or closes the page, until the returned function is called. */
export function askBeforePageExit(): () => void {
  const ask = (event: BeforeUnloadEvent) => event.preventDefault();
  window.addEventListener('beforeunload', ask);
  return () => window.removeEventListener('beforeunload', ask);
}
