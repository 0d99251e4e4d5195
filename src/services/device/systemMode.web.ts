/** The browser's scroll bars and choosers are as dark or light as the app. */
export function setSystemMode(mode: 'dark' | 'light', background: string): void {
  document.documentElement.style.colorScheme = mode;
  document.body.style.backgroundColor = background;
}
