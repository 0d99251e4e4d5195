const { transform } = require('jest-expo/jest-preset');

const SCRIPTS = '\\.[jt]sx?$';
const [babel, options] = transform[SCRIPTS];
/**
 * React's compiler reuses what a component has drawn until its props or state change. Tests run with the compiler, to find
 * components that it doesn't draw anew when they should be.
 */
const asShipped = { ...options, caller: { ...options.caller, supportsReactCompiler: true } };

const onServer = {
  testEnvironment: 'node',
  transform: { '\\.m?[jt]s$': 'babel-jest' },
  transformIgnorePatterns: ['/node_modules/(?!@sentrova/)'],
};

/**
 * Tests of the app run as on a phone, tests of the back end as on a server. Encounters, in which several people act at once,
 * need a real PostgreSQL server: the embedded one has a single connection.
 */
module.exports = {
  testTimeout: 60_000,
  // The hosted back end's client keeps a timer for ten seconds after its last socket has closed, and Jest would wait for it.
  forceExit: true,
  projects: [
    {
      displayName: 'app',
      preset: 'jest-expo',
      transform: { [SCRIPTS]: [babel, asShipped] },
      // The main file of `marked` is an ES module, which tests can't load.
      moduleNameMapper: { '^marked$': '<rootDir>/node_modules/marked/lib/marked.umd.js' },
      setupFilesAfterEnv: ['<rootDir>/src/testing/patience.ts'],
      testMatch: ['<rootDir>/src/**/*.test.{ts,tsx}'],
    },
    {
      ...onServer,
      displayName: 'backend',
      testMatch: ['<rootDir>/{backend,packages}/**/*.test.ts'],
      testPathIgnorePatterns: ['/node_modules/', '/backend/encounters/', '/backend/production/'],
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
