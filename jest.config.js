const { transform } = require('jest-expo/jest-preset');

const SCRIPTS = '\\.[jt]sx?$';
const [babel, options] = transform[SCRIPTS];
/** React's compiler keeps what was drawn until something given changes. Tests must find what it keeps too long. */
const asShipped = { ...options, caller: { ...options.caller, supportsReactCompiler: true } };

const onServer = {
  testEnvironment: 'node',
  transform: { '\\.m?[jt]s$': 'babel-jest' },
  transformIgnorePatterns: ['/node_modules/(?!@sentrova/)'],
};

/**
 * Tests of the app run as on a phone, those of the back end as on a server. Encounters are those of several people at
 * once, for which the embedded Postgres is too small: they have a real one.
 */
module.exports = {
  testTimeout: 60_000,
  // The hosted client keeps a timer for ten seconds after its last socket has closed.
  forceExit: true,
  projects: [
    {
      displayName: 'app',
      preset: 'jest-expo',
      transform: { [SCRIPTS]: [babel, asShipped] },
      // Its main file is a module, which tests can't load.
      moduleNameMapper: { '^marked$': '<rootDir>/node_modules/marked/lib/marked.umd.js' },
      setupFilesAfterEnv: ['<rootDir>/src/testing/patience.ts'],
      testMatch: ['<rootDir>/src/**/*.test.{ts,tsx}'],
    },
    {
      ...onServer,
      displayName: 'backend',
      testMatch: ['<rootDir>/{backend,packages}/**/*.test.ts'],
      testPathIgnorePatterns: ['/node_modules/', '/backend/encounters/'],
    },
    {
      ...onServer,
      displayName: 'encounters',
      testMatch: ['<rootDir>/backend/encounters/*.test.ts'],
      globalSetup: '<rootDir>/backend/encounters/postgres/start.ts',
      globalTeardown: '<rootDir>/backend/encounters/postgres/stop.ts',
    },
  ],
};
