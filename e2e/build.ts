import { execFileSync } from 'node:child_process';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';

const ROOT = path.join(__dirname, '..');

/**
 * Builds the app for the browser, as for production, into a new folder. The app's back end is the server that serves the
 * folder.
 */
export function buildForBrowser(project = ROOT): string {
  // More workers wouldn't be faster: each one first has to load the compiler, and other checks run at the same time.
  return build(project, ['--platform', 'web', '--max-workers', '3'], {
    EXPO_PUBLIC_SUPABASE_URL: '/',
    EXPO_PUBLIC_BUBBLE_API_BASE_URL: '/api/1.1/obj',
    EXPO_PUBLIC_BUBBLE_WF_BASE_URL: '/api/1.1/wf',
  });
}

/** Builds the app for Android into a new folder, but leaves its code as text. It looks for the local back end. */
export function buildForPhone(): string {
  return build(ROOT, ['--platform', 'android', '--max-workers', '2', '--no-bytecode'], {
    EXPO_PUBLIC_SUPABASE_URL: undefined,
  });
}

function build(project: string, options: string[], settings: Record<string, string | undefined>): string {
  const folder = mkdtempSync(path.join(tmpdir(), 'sentrova-app-'));
  const expo = path.join(ROOT, 'node_modules/expo/bin/cli');
  try {
    execFileSync(process.execPath, [expo, 'export', ...options, '--output-dir', folder, project], {
      cwd: ROOT,
      stdio: 'inherit',
      env: {
        ...process.env,
        EXPO_OFFLINE: '1',
        EXPO_NO_TELEMETRY: '1',
        EXPO_NO_DOTENV: '1',
        ...settings,
      },
    });
  } catch (error) {
    rmSync(folder, { recursive: true });
    throw error;
  }
  return folder;
}
