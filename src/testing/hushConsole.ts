/** Silences the console in tests of failures, which the app logs there. */
export function hushConsole(): void {
  for (const level of ['log', 'warn', 'error'] as const) jest.spyOn(console, level).mockImplementation();
}
