const { transform } = require('jest-expo/jest-preset');

const SCRIPTS = '\\.[jt]sx?$';
const [babel, options] = transform[SCRIPTS];
/** React's compiler keeps what was drawn until something given changes. Tests must find what it keeps too long. */
const asShipped = { ...options, caller: { ...options.caller, supportsReactCompiler: true } };

/** Two kinds of tests: those of the app run as on a phone, those of the back end as on a server. */
module.exports = {
  testTimeout: 60_000,
  // The hosted client keeps a timer for ten seconds after its last socket has closed.
  forceExit: true,
  projects: [
    {
      displayName: 'app',
      preset: 'jest-expo',
      transform: { [SCRIPTS]: [babel, asShipped] },
      setupFilesAfterEnv: ['<rootDir>/src/testing/patience.ts'],
      testMatch: ['<rootDir>/src/**/*.test.{ts,tsx}'],
    },
    {
      displayName: 'backend',
      testEnvironment: 'node',
      testMatch: ['<rootDir>/{backend,packages}/**/*.test.ts'],
      transform: { '\\.[jt]s$': 'babel-jest' },
      transformIgnorePatterns: ['/node_modules/(?!@sentrova/)'],
    },
  ],
};
