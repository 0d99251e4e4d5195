/** For tests of what goes wrong, which the app tells on the console. */
export function hushConsole(): void {
  for (const level of ['log', 'warn', 'error'] as const) jest.spyOn(console, level).mockImplementation();
}
