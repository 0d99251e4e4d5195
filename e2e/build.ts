import { execFileSync } from 'node:child_process';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';

const ROOT = path.join(__dirname, '..');

/** Builds an app for the browser, as for production, into a new folder. Its back end is whoever serves it. */
export function buildForBrowser(project = ROOT): string {
  const folder = mkdtempSync(path.join(tmpdir(), 'sentrova-app-'));
  const expo = path.join(ROOT, 'node_modules/expo/bin/cli');
  // Each worker first learns the compiler, and other checks run beside this.
  const options = ['--platform', 'web', '--max-workers', '3', '--output-dir', folder];
  try {
    execFileSync(process.execPath, [expo, 'export', ...options, project], {
      cwd: ROOT,
      stdio: 'inherit',
      env: {
        ...process.env,
        EXPO_OFFLINE: '1',
        EXPO_NO_TELEMETRY: '1',
        EXPO_NO_DOTENV: '1',
        EXPO_PUBLIC_SUPABASE_URL: '/',
        EXPO_PUBLIC_WEBSITE_URL: '/',
      },
    });
  } catch (error) {
    rmSync(folder, { recursive: true });
    throw error;
  }
  return folder;
}
